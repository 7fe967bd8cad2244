import { toRaw } from 'vue'
import type { BillLine, ProductGroup } from '../line'

/** A row of the detail list: a product's head, or one of its lines. */
export type LineRow =
  | { key: string; product: ProductGroup; sku?: undefined }
  | { key: string; sku: BillLine; product?: undefined }

/**
 * Lines by product, in the order in which the products first appear. Deleted ones wait unseen for the save, and still
 * count for the order: nothing jumps under the finger.
 */
export function groupLines(lines: BillLine[]): ProductGroup[] {
  const groups = new Map<string, ProductGroup>()
  for (const line of lines) {
    // Of all that is read here only the status changes. To watch the rest of 2,000 lines takes longer than to group them.
    const { productId, productCode, productName } = toRaw(line)
    if (!groups.has(productCode)) groups.set(productCode, { productId, productCode, productName, skuList: [] })
    if (line.rowStatus !== 'del') groups.get(productCode)!.skuList.push(line)
  }
  return [...groups.values()].filter((group) => group.skuList.length)
}

let lastKey = 0
const keys = new WeakMap<object, string>()

/** A line that is not saved has no id yet. */
function keyOf(line: BillLine) {
  if (!keys.has(line)) keys.set(line, `line ${++lastKey}`)
  return keys.get(line)!
}

export const lineRows = (groups: ProductGroup[]): LineRow[] =>
  groups.flatMap((product) => [
    { key: `product ${product.productCode}`, product },
    ...product.skuList.map((sku) => ({ key: keyOf(sku), sku })),
  ])
