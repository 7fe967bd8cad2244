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
}

/** As it travels: each condition is a text, of several values with commas between them. For a list that asks by itself. */
export function rptBody<Query extends Pick<RptApiQuery, 'queryCondition'>>({ queryCondition, ...query }: Query, lock?: Lock) {
  const conditions = Object.entries(lock ? locked(queryCondition, lock) : queryCondition)
  return { ...query, queryCondition: Object.fromEntries(conditions.map(([name, value]) => [name, [value ?? ''].flat().join(',')])) }
}

/** Its rows. */
export const rptGetAll = async <Row>(query: RptApiQuery, { signal, lock }: Options = {}) =>
  (await call.post<{ data?: Row[] | null } | null>('report', 'RptApi/GetAll', rptBody(query, lock), { signal }))?.data ?? []

/** What they come to. */
export const rptSum = async <Sums>(query: RptApiQuery, { signal, lock }: Options = {}) => call.post<Sums>('report', 'RptApi/sum', rptBody(query, lock), { signal })
