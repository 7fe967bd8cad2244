import type { BillLine, CodesKey, QtyKey, UniqueEntry } from './line'

type Side = Pick<UniqueEntry, 'outQty' | 'inQty'>

/** The unique codes of new lines as a transfer takes them: each is one piece on one side. */
export const uniqueEntries = (
  lines: BillLine[],
  moveInoutId: number,
  side: Side = { outQty: 1, inQty: 0 },
): UniqueEntry[] =>
  lines.flatMap((line) =>
    (line.uniqueCodes ?? []).map((productUniqueCode) => ({
      moveInoutId,
      skuId: line.skuId,
      productUniqueCode,
      ...side,
    })),
  )

/** The codes that a line has saved. Each kind keeps them in a field of its own. */
export const savedCodes = (line: BillLine, codesKey: CodesKey = 'outIqueBasicDto') => line[codesKey] ?? []

/**
 * Whether a line has more saved codes than pieces. Some services list all codes of a SKU in each of its lines, so the pieces
 * of all lines that share its codes count.
 */
export function hasExtraCodes(line: BillLine, lines: BillLine[], qtyKey: QtyKey, codesKey?: CodesKey) {
  const codes = savedCodes(line, codesKey)
  const isShared = (other: BillLine) =>
    savedCodes(other, codesKey).some((code) => code.productUniqueCode === codes[0]?.productUniqueCode)
  return codes.length > lines.filter(isShared).reduce((sum, other) => sum + Number(other[qtyKey] || 0), 0)
}

/** The last saved codes of each SKU: as many as must be deleted, besides those that are already being deleted. */
export const lastCodes = (
  lines: BillLine[],
  giveUps: { skuId: number; qty: number }[],
  going: { id?: number }[] = [],
  codesKey?: CodesKey,
) =>
  giveUps.flatMap(({ skuId, qty }) =>
    lines
      .filter((line) => line.skuId === skuId)
      .flatMap((line) => savedCodes(line, codesKey))
      .filter(({ id }) => !going.some((code) => code.id === id))
      .slice(-qty)
      .map(({ id }) => ({ id })),
  )
