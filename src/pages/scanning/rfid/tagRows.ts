import type { RfidRow } from '@/scan'
import type { ScanLine } from '@/stocktaking'
import type { TaggedSku } from './findSkus'

const bySku = (codes: string[], skus: Map<string, TaggedSku>) => {
  const groups = new Map<number, { sku: TaggedSku; codes: string[] }>()
  for (const code of codes) {
    const sku = skus.get(code)
    if (!sku) continue
    const group = groups.get(Number(sku.skuId)) ?? { sku, codes: [] }
    groups.set(Number(sku.skuId), group)
    group.codes.push(code)
  }
  return [...groups.values()]
}

/** The read codes as a document takes them: a row for each SKU. */
export const rowsOf = (codes: string[], skus: Map<string, TaggedSku>): RfidRow[] =>
  bySku(codes, skus).map(({ sku, codes }) => ({
    ...sku,
    skuId: Number(sku.skuId),
    retailPrice: Number(sku.retailPrice) || 0,
    batchNo: sku.batchNo ?? '',
    qty: codes.length,
    productUniqueCode: codes,
  }))

/** Adds the read codes to the lines of a count and answers the lines that have changed. Each code counts once. */
export function countInto(lines: ScanLine[], codes: string[], skus: Map<string, TaggedSku>): ScanLine[] {
  return bySku(codes, skus).flatMap(({ sku, codes }) => {
    const counted = lines.filter((line) => Number(line.skuId) === Number(sku.skuId))
    const fresh = codes.filter((code) => !counted.some((line) => line.productUniqueCode?.includes(code)))
    if (!fresh.length) return []
    // The server's answer has a code too, as a text: that of the piece it was asked about.
    const line = counted[0] ?? {
      ...sku,
      batchNo: sku.batchNo ?? '',
      uniqueMgt: true,
      firstQty: 0,
      productUniqueCode: [],
    }
    const productUniqueCode = [...(line.productUniqueCode ?? []), ...fresh]
    return [{ ...line, productUniqueCode, firstQty: Number(line.firstQty) + fresh.length }]
  })
}
