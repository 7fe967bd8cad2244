import type { RfidRow } from '@/scan'
import type { ScanLine } from '@/stocktaking'
import type { TaggedSku } from './findSkus'

const batchOf = ({ batchNo }: { batchNo?: string }) => batchNo ?? ''

const bySkuAndBatch = (codes: string[], skus: Map<string, TaggedSku>) => {
  const groups = new Map<string, { sku: TaggedSku; codes: string[] }>()
  for (const code of codes) {
    const sku = skus.get(code)
    if (!sku) continue
    const key = `${sku.skuId}/${batchOf(sku)}`
    const group = groups.get(key) ?? { sku, codes: [] }
    groups.set(key, group)
    group.codes.push(code)
  }
  return [...groups.values()]
}

/** The read codes as a document takes them: a row for each batch of a SKU. */
export const rowsOf = (codes: string[], skus: Map<string, TaggedSku>): RfidRow[] =>
  bySkuAndBatch(codes, skus).map(({ sku, codes }) => ({
    ...sku,
    skuId: Number(sku.skuId),
    retailPrice: Number(sku.retailPrice) || 0,
    batchNo: batchOf(sku),
    qty: codes.length,
    productUniqueCode: codes,
  }))

/** Adds the read codes to the lines of a count and answers the lines that have changed. Each code counts once. */
export function countInto(lines: ScanLine[], codes: string[], skus: Map<string, TaggedSku>): ScanLine[] {
  const linesBefore = new Set(lines)
  const linesNow = [...lines]
  for (const { sku, codes: skuCodes } of bySkuAndBatch(codes, skus)) {
    const skuLines = linesNow.filter((line) => Number(line.skuId) === Number(sku.skuId))
    const newCodes = skuCodes.filter((code) => !skuLines.some((line) => line.productUniqueCode?.includes(code)))
    if (!newCodes.length) continue
    const batchLine = skuLines.find((line) => batchOf(line) === batchOf(sku))
    // The device doesn't know the batch of a piece. The server's answer has a code too, as a text: that of the
    // requested piece.
    const line = batchLine ??
      (batchOf(sku) ? undefined : skuLines[0]) ?? {
        ...sku,
        batchNo: batchOf(sku),
        uniqueMgt: true,
        firstQty: 0,
        productUniqueCode: [],
      }
    const productUniqueCode = [...(line.productUniqueCode ?? []), ...newCodes]
    const changedLine = { ...line, productUniqueCode, firstQty: Number(line.firstQty) + newCodes.length }
    // Tags of the next group may belong to the same line.
    const at = linesNow.indexOf(line as ScanLine)
    linesNow.splice(at < 0 ? linesNow.length : at, 1, changedLine as ScanLine)
  }
  return linesNow.filter((line) => !linesBefore.has(line))
}
