import type { BillHeader, BillKind, LinePage } from '../bill/kind'
import type { BillLine } from './line'
import { unwatched } from './unwatched'

/** More than any bill has. */
export const mostLines = 9999

interface Read {
  id: number
  lines: BillLine[]
  totalCount: number
}

/**
 * The loaded lines and the next ones. If a colleague has changed the bill meanwhile, all lines up to here are read
 * again, so that none is listed twice or left out. The user's changes stay.
 */
export async function moreLines<H extends BillHeader>(
  { fetchLines }: Pick<BillKind<H>, 'fetchLines'>,
  { id, lines, totalCount }: Read,
  take?: number,
): Promise<LinePage> {
  const next = await fetchLines(id, lines.length, take)
  const loadedLines = unwatched(lines)
  const linesById = new Map(loadedLines.map((line) => [line.id, line]))
  const isShorter = Number.isFinite(totalCount) && next.totalCount < totalCount
  const isChanged = isShorter || next.items.some((line) => line.id && linesById.has(line.id))
  if (!isChanged) return { ...next, items: [...loadedLines, ...next.items] }

  const wantedCount = lines.length + next.items.length
  let page = await fetchLines(id, 0, take)
  const freshLines = [...page.items]
  while (page.items.length && freshLines.length < Math.min(wantedCount, page.totalCount)) {
    page = await fetchLines(id, freshLines.length, take)
    freshLines.push(...page.items)
  }
  return { ...page, items: freshLines.map((line) => linesById.get(line.id) ?? line) }
}
