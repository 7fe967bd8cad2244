import type { BillLine, CodesKey, UniqueEntry } from './line'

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
