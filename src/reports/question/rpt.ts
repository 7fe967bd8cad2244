import { call } from '@/api'
import { locked, type Lock } from './ask'

/** The question for a report that is defined on the server. Its conditions have the report's own names, and any values. */
export interface RptApiQuery {
  apiCode: string
  queryCondition: Record<string, unknown>
  skipCount: number
  maxResultCount: number
}
interface Options {
  signal?: AbortSignal
  /** The names of the conditions that say whose figures are meant, since each report has its own. */
  lock?: Lock
  /** Conditions that the report expects as they are, not as texts. */
  asIs?: Record<string, unknown>
  /** Loads all rows of a large company at once. */
  long?: boolean
}

/** The request's body: each condition is a text, several values are joined by commas. For lists that send the request themselves. */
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

/** The report's rows. */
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

/** The report's totals. */
export const rptSum = async <Sums>(query: RptApiQuery, { signal, lock }: Options = {}) =>
  call.post<Sums>('report', 'RptApi/sum', rptBody(query, lock), { signal })
