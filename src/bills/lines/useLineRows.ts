import { computed, toRaw } from 'vue'
import type { BillLine, ProductGroup } from './line'
import { unwatched } from './unwatched'

/** A row of the detail list: a product's head, or one of its lines. */
export type LineRow =
  | { key: string; product: ProductGroup; sku?: undefined }
  | { key: string; sku: BillLine; product?: undefined }

/**
 * Lines by product, in the order in which the products first appear. Deleted ones wait unseen for the save, and still
 * count for the order: nothing jumps under the finger.
 */
function groupLines(lines: BillLine[], visibleLines: BillLine[]): ProductGroup[] {
  const groups = new Map<string, ProductGroup>()
  // None of this changes, and tracking it on 2,000 lines takes longer than grouping them.
  for (const { productId, productCode, productName } of unwatched(lines))
    if (!groups.has(productCode)) groups.set(productCode, { productId, productCode, productName, skuList: [] })
  for (const line of visibleLines) groups.get(toRaw(line).productCode)!.skuList.push(line)
  return [...groups.values()].filter((group) => group.skuList.length)
}

let lastKey = 0
const rows = new WeakMap<BillLine, LineRow>()

/** A line keeps its row, or the list would draw it again. One that is not saved has no id for a key yet. */
function rowOf(line: BillLine) {
  if (!rows.has(line)) rows.set(line, { key: `line ${++lastKey}`, sku: line })
  return rows.get(line)!
}

/** The rows of a bill's lines. A changed quantity marks its line, which leaves the rows as they are. */
export function useLineRows(lines: () => BillLine[]) {
  const visibleLines = computed<BillLine[]>((last) => {
    const now = lines().filter((line) => line.rowStatus !== 'del')
    return last?.length === now.length && now.every((line, at) => line === last[at]) ? last : now
  })
  return computed(() =>
    groupLines(lines(), visibleLines.value).flatMap((product): LineRow[] => [
      { key: `product ${product.productCode}`, product },
      ...product.skuList.map(rowOf),
    ]),
  )
}
