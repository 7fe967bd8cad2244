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

/**
 * A list of the planning service, which returns all rows at once. Its tabs show how many rows they have: the other ones are
 * counted whenever the list is read. `wider` removes the conditions that only belong to the open tab.
 */
export function planList<Q extends PlanQuery, Row extends object>(
  path: string,
  {
    tabOf,
    wider,
    ...kind
  }: Omit<ListKind<Q, Row>, 'ask' | 'rows'> & {
    tabOf: (query: Partial<Q>) => number
    wider?: Partial<Q>
  },
): ListKind<Q, Row, unknown, Answer<Row>> {
  const counts = reactive<(number | undefined)[]>([])
  const countBeside = (query: Partial<Q>, options?: { signal?: AbortSignal }) =>
    kind.tabs?.forEach(({ fields }, tab) => {
      if (tab === tabOf(query)) return
      ask<Row>(path, { ...query, ...wider, ...fields }, options).then(
        ({ count }) => (counts[tab] = count),
        (error) => console.warn('no count', error),
      )
    })
  return {
    texts: 'HomePageAPP',
    ...kind,
    tabs: kind.tabs?.map((tab, at) => ({ ...tab, count: () => counts[at] ?? 0 })),
    ask(body, options) {
      const { SkipCount: _skip, MaxResultCount: _take, ...query } = body as Record<string, unknown>
      countBeside(query as Partial<Q>, options)
      return ask<Row>(path, query, options)
    },
    rows({ data, count }, query) {
      counts[tabOf(query)] = count
      return { items: data ?? [], totalCount: data?.length ?? 0 }
    },
  }
}
