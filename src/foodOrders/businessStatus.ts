import { dateText, serverTime } from '@/common'
import type { CounterFoodInfo } from '@/pos/stock'

/**
 * 0 open for orders, 1 switched off, 2 outside its hours, which include both ends. A counter with hours past midnight is
 * never open.
 */
export function BusinessStatusCheck(
  { businessStatus, startTime, endTime }: Pick<CounterFoodInfo, 'businessStatus' | 'startTime' | 'endTime'>,
  now = serverTime(),
) {
  const [time, start, end] = [now, startTime ?? '', endTime ?? ''].map((moment) => dateText(moment, 'H:i:s'))
  if (time < start || time > end) return 2
  return businessStatus === 1 ? 0 : 1
}
