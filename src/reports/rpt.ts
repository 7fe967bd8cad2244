import { call } from '@/api'
import { locked, type Lock } from './ask'

/** What is asked of a report that is defined on the server. Its conditions have the report's own names, and any values. */
export interface RptApiQuery {
  apiCode: string
  queryCondition: Record<string, unknown>
  skipCount: number
  maxResultCount: number
}
interface Options {
  signal?: AbortSignal
  /** Names the conditions that say whose figures are meant: each report calls them otherwise. */
  lock?: Lock
  /** Conditions that a report wants as they are, not as texts. */
  asIs?: Record<string, unknown>
  /** All rows of a large company come at once. */
  long?: boolean
}

/** As it travels: each condition is a text, of several values with commas between them. For a list that asks by itself. */
export function rptBody<Query extends Pick<RptApiQuery, 'queryCondition'>>(
  { queryCondition, ...query }: Query,
  lock?: Lock,
) {
  const conditions = Object.entries(lock ? locked(queryCondition, lock) : queryCondition)
  return {
    ...query,
    queryCondition: Object.fromEntries(conditions.map(([name, value]) => [name, [value ?? ''].flat().join(',')])),
  }
}

/** Its rows. */
export async function rptGetAll<Row>(query: RptApiQuery, { signal, lock, asIs, long }: Options = {}) {
  const body = rptBody(query, lock)
  const answer = await call.post<{ data?: Row[] | null } | null>(
    'report',
    'RptApi/GetAll',
    { ...body, queryCondition: { ...body.queryCondition, ...asIs } },
    { signal, long },
  )
  return answer?.data ?? []
}

/** What they come to. */
export const rptSum = async <Sums>(query: RptApiQuery, { signal, lock }: Options = {}) =>
  call.post<Sums>('report', 'RptApi/sum', rptBody(query, lock), { signal })
