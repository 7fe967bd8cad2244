import type { BillHeader, BillKind, LinePage } from '../kind'

/** The first lines; all of them where the bill is saved whole, or the others would be gone with its next save. */
export async function linesToBegin<H extends BillHeader>(
  { merge, fetchLines }: Pick<BillKind<H>, 'merge' | 'fetchLines'>,
  id: number,
): Promise<LinePage> {
  const first = await fetchLines(id, 0)
  if (!merge) return first
  const items = [...first.items]
  while (items.length < first.totalCount) {
    const next = await fetchLines(id, items.length)
    if (!next.items.length) throw new Error(`${first.totalCount - items.length} lines are missing`)
    items.push(...next.items)
  }
  return { ...first, items }
}
