import type { BillHeader, BillKind, LinePage } from '../bill/kind'

/** All lines of a bill, loaded page by page. Fails if some are missing: the bill's next save would delete them. */
export async function allLines<P extends { items: { id: number }[]; totalCount: number }>(
  fetchPage: (skip: number) => Promise<P>,
  triesLeft = 3,
): Promise<P> {
  const first = await fetchPage(0)
  const items = [...first.items]
  const isCounted = Number.isFinite(first.totalCount)
  while (items.length < first.totalCount) {
    const next = await fetchPage(items.length)
    const loadedIds = new Set(items.map((line) => line.id))
    // A colleague has just changed the bill: its lines no longer stand where they stood.
    const isChanged =
      (isCounted && next.totalCount !== first.totalCount) ||
      next.items.some((line) => line.id && loadedIds.has(line.id))
    if (isChanged && triesLeft) return allLines(fetchPage, triesLeft - 1)
    if (!isCounted && !next.items.length) break
    if (isChanged || !next.items.length) throw new Error(`${first.totalCount - items.length} lines are missing`)
    items.push(...next.items)
  }
  return { ...first, items, totalCount: items.length }
}

/** The first lines; all of them where the bill is saved whole. */
export const linesToBegin = <H extends BillHeader>(
  { savedWhole, fetchLines }: Pick<BillKind<H>, 'savedWhole' | 'fetchLines'>,
  id: number,
): Promise<LinePage> => (savedWhole ? allLines((skip) => fetchLines(id, skip)) : fetchLines(id, 0))
