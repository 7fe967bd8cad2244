import { reactive } from 'vue'
import { call } from '@/api'
import type { ListKind } from '@/lists'
import { kept } from '@/store'

/** The query of every list of this service. Empty lists ask for all. */
export interface PlanQuery {
  ouId: number | string
  buyerId: number[]
  year: number[]
  season: number[]
  bandId: number[]
}
export const planQuery = (): PlanQuery => ({
  ouId: kept.ouId.get() ?? '',
  buyerId: [],
  year: [],
  season: [],
  bandId: [],
})

interface Answer<Row> {
  data: Row[] | null
  count: number
}
export const ask = <Row>(path: string, query: object, options?: { signal?: AbortSignal }) =>
  call.post<Answer<Row>>('mPlan', path, query, options)

export interface PlanList<Q extends PlanQuery, Row extends object> {
  kind: ListKind<Q, Row>
  /** The numbers beside the tabs' names. */
  counts: (number | undefined)[]
  /** Loads the number of a tab that hasn't been opened yet. */
  count: (tab: number, query: object) => Promise<void>
}

/** A list of the planning service, which returns all rows at once. */
export function planList<Q extends PlanQuery, Row extends object>(
  path: string,
  given: Omit<ListKind<Q, Row>, 'ask' | 'rows'> & { tabOf: (query: Partial<Q>) => number },
): PlanList<Q, Row> {
  const counts = reactive<(number | undefined)[]>([])
  const { tabOf, ...kind } = given
  const list: ListKind<Q, Row> = {
    texts: 'HomePageAPP',
    ...kind,
    ask(body, options) {
      const { SkipCount: _skip, MaxResultCount: _take, ...query } = body as Record<string, unknown>
      return ask<Row>(path, query, options)
    },
    rows(answer, query) {
      const { data, count } = answer as Answer<Row>
      counts[tabOf(query)] = count
      return { items: data, totalCount: data?.length ?? 0 }
    },
  }
  return { kind: list, counts, count: async (tab, query) => void (counts[tab] = (await ask<Row>(path, query)).count) }
}
