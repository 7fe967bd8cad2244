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
  const before = new Set(lines)
  const now = [...lines]
  for (const { sku, codes: own } of bySkuAndBatch(codes, skus)) {
    const counted = now.filter((line) => Number(line.skuId) === Number(sku.skuId))
    const fresh = own.filter((code) => !counted.some((line) => line.productUniqueCode?.includes(code)))
    if (!fresh.length) continue
    const ofBatch = counted.find((line) => batchOf(line) === batchOf(sku))
    // The device doesn't know the batch of a piece. The server's answer has a code too, as a text: that of the
    // requested piece.
    const line = ofBatch ??
      (batchOf(sku) ? undefined : counted[0]) ?? {
        ...sku,
        batchNo: batchOf(sku),
        uniqueMgt: true,
        firstQty: 0,
        productUniqueCode: [],
      }
    const productUniqueCode = [...(line.productUniqueCode ?? []), ...fresh]
    const next = { ...line, productUniqueCode, firstQty: Number(line.firstQty) + fresh.length }
    // Tags of the next group may belong to the same line.
    const at = now.indexOf(line as ScanLine)
    now.splice(at < 0 ? now.length : at, 1, next as ScanLine)
  }
  return now.filter((line) => !before.has(line))
}
