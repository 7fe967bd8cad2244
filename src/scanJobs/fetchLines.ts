import { call } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { PageOfRows } from '@/components'
import type { ScanKind, ScanLine, SourceItem } from './kind'
import { lineOf } from './lines'

const pageSize = 300
const atOnce = 4

type Answer = (Partial<PageOfRows<SourceItem>> & { pagedResultDtoList?: Partial<PageOfRows<SourceItem>> }) | null

/** All goods of a bill, in its order. Fails if a page of them can't be loaded. */
export async function fetchLines(kind: ScanKind, id: number): Promise<ScanLine[]> {
  const [method, service, url] = kind.lines.endpoint
  async function fetchPage(skipCount: number) {
    const answer = await call[method]<Answer>(service, url, {
      ...kind.lines.queryOf(id),
      skipCount,
      maxResultCount: pageSize,
    })
    const { items, totalCount } = answer?.pagedResultDtoList ?? answer ?? {}
    return { items: (items ?? []).map((item) => lineOf(item, kind)), total: Number(totalCount) || 0 }
  }

  const firstPage = await fetchPage(0)
  const lines = new Map<string, ScanLine>()
  /** A job has a line for each of its goods, with the pieces of all lines that its bill has of them. */
  function add(items: ScanLine[]) {
    for (const line of items) {
      const { qty = 0, pickQty = 0 } = lines.get(line.key) ?? {}
      lines.set(line.key, {
        ...line,
        qty: FLOAT_CALC.add(qty, line.qty),
        pickQty: FLOAT_CALC.add(pickQty, line.pickQty),
      })
    }
  }
  add(firstPage.items)
  const offsets = Array.from({ length: Math.ceil(firstPage.total / pageSize) }, (_, at) => at * pageSize).slice(1)
  while (firstPage.items.length && firstPage.items.length < firstPage.total && offsets.length) {
    for (const { items } of await Promise.all(offsets.splice(0, atOnce).map(fetchPage))) add(items)
  }
  return [...lines.values()]
}
