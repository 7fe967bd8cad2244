import type { ChosenDays } from '@/lists'
import { usePage } from '@/platform'
import { readDays } from './bi'

/** The question that a report passes to its landscape page. Each report uses some of these fields. */
export interface TurnedRecord {
  tableType?: string
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the record of another program
  params?: Record<string, any>
}

/** The record in `params` of the page's address, if there is one. */
export function useHandedRecord() {
  const found = usePage().query.json<TurnedRecord>('params')
  return found?.params ? { tableType: found.tableType, params: found.params } : undefined
}

/**
 * For an address that opens a report in landscape, with the question in `params`. Turning the report back leaves the page. If
 * the address has no such record, the page shows the report as usual.
 */
export function useTurned(isTurned?: boolean) {
  const { stack } = usePage()
  const record = isTurned ? useHandedRecord() : undefined
  return { record, leave: () => record && stack.back() }
}

/** The fields of a question that the record also has, if they have the same type. */
export const fieldsFrom = <Q extends object>(params: Record<string, unknown>, first: Q): Q =>
  Object.fromEntries(
    Object.entries(first).map(([name, value]) => [name, isLike(params[name], value) ? params[name] : value]),
  ) as Q
const isLike = (value: unknown, sample: unknown) =>
  sample === null
    ? typeof value === 'number'
    : value !== null && typeof value === typeof sample && Array.isArray(value) === Array.isArray(sample)

/** The record's period, whichever names its fields have. */
export const daysOfRecord = (params: Record<string, unknown>, otherwise: ChosenDays): ChosenDays => {
  const [dateTimeStart, dateTimeEnd] = [
    params.startTime ?? params.queryStarTime ?? params.dateTimeStart,
    params.endTime ?? params.queryEndTime ?? params.dateTimeEnd,
  ]
  return dateTimeStart && dateTimeEnd ? readDays({ dateTimeStart, dateTimeEnd }) : otherwise
}
