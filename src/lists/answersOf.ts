import { call } from '@/api'
import type { PageOfRows } from '@/components'
import type { Found, ListKind } from './kind'

type Answer<Row> = Found<Row> & { pagedResultDtoList?: Found<Row> }
interface Part {
  skip: number
  take: number
  signal: AbortSignal
  /** The key under which the device stores the answer, for lists that are needed without a network. */
  lastKnown?: object
}

/** Requests a part of the rows, whether the service counts by rows or by pages. */
export function answersOf<Q extends object, Row extends object>(kind: ListKind<Q, Row>) {
  const [startField, countField] = kind.pageFields ?? ['SkipCount', 'MaxResultCount']
  const request = kind.ask ?? ((body, options) => call.post(kind.service!, kind.url!, body, options))

  async function ask(query: Partial<Q>, { skip, take, signal, lastKnown }: Part) {
    const body = {
      ...(kind.sentFields?.(query) ?? query),
      [startField]: kind.isNumbered ? Math.floor(skip / take) + 1 : skip,
      [countField]: take,
    }
    const answer = await request(body, { signal, lastKnown: lastKnown && { ...lastKnown, skip } })
    return (answer ?? {}) as Answer<Row>
  }

  /** Requests page after page until there are no more. */
  async function askAll(query: Partial<Q>, part: Part): Promise<Answer<Row>> {
    const items: Row[] = []
    for (;;) {
      const answer = await ask(query, { ...part, skip: items.length, take: kind.pageSize! })
      const page = answer.pagedResultDtoList ?? answer
      items.push(...(page.items ?? []))
      if (!page.items?.length || items.length >= (page.totalCount || 0)) return { items, totalCount: items.length }
    }
  }

  return async (query: Partial<Q>, part: Part): Promise<PageOfRows<Row>> => {
    const answer = await (kind.isWhole ? askAll : ask)(query, part)
    const page = (await kind.rows?.(answer, query)) ?? answer.pagedResultDtoList ?? answer
    // If the service counts by pages, a page may begin with rows that are already loaded.
    const items = (page.items ?? []).slice(kind.isNumbered ? part.skip % part.take : 0)
    const hasMore = page.hasMore ?? (page.items ?? []).length >= part.take
    const totalCount = page.totalCount ?? (hasMore ? Infinity : part.skip + items.length)
    return { items, totalCount, totals: page.totals }
  }
}
