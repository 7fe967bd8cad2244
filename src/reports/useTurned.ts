import type { ChosenDays } from '@/lists'
import { usePage } from '@/platform'
import { daysHanded } from './bi'

/** What a report was shown by, as its page on its side gets it. Each report knows some of these fields. */
export interface TurnedRecord {
  tableType?: string
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the record of another program
  params?: Record<string, any>
}

/**
 * A report's address that opens it on its side, for the record in `params`; who turns it back leaves it. Without a record it
 * is the report itself.
 */
export function useTurned(isTurned?: boolean) {
  const { query, stack } = usePage()
  const found = isTurned ? query.json<TurnedRecord>('params') : undefined
  const record = found?.params ? { tableType: found.tableType, params: found.params } : undefined
  return { record, leave: () => record && stack.back() }
}

/** The fields of a question that the record has too, as far as they are of the same kind. */
export const takenFrom = <Q extends object>(params: Record<string, unknown>, first: Q): Q =>
  Object.fromEntries(
    Object.entries(first).map(([name, value]) => [name, isLike(params[name], value) ? params[name] : value]),
  ) as Q
const isLike = (value: unknown, known: unknown) =>
  known === null
    ? typeof value === 'number'
    : value !== null && typeof value === typeof known && Array.isArray(value) === Array.isArray(known)

/** Its time, under whichever names. */
export const daysOfRecord = (params: Record<string, unknown>, otherwise: ChosenDays): ChosenDays => {
  const [dateTimeStart, dateTimeEnd] = [
    params.startTime ?? params.queryStarTime ?? params.dateTimeStart,
    params.endTime ?? params.queryEndTime ?? params.dateTimeEnd,
  ]
  return dateTimeStart && dateTimeEnd ? daysHanded({ dateTimeStart, dateTimeEnd }) : otherwise
}
