import { dateText, GetUTCDateStr, serverTime } from '@/common'
import { daysOf, wholeDays, type Period, type Span } from '@/lists'

/** The periods of sales end today, even if the month or year isn't over. */
export function untilToday(period: Period, now = serverTime()): [timeBegin: string, timeEnd: string] {
  const [from, until] = daysOf(period, now)
  const [, today] = wholeDays(now, now)
  return [GetUTCDateStr(from), GetUTCDateStr(until < today ? until : today)]
}

/** A month by its number; a month that hasn't begun yet means last year's. */
function monthOfYear(month: number, now: Date): Span {
  const year = now.getFullYear() - (month > now.getMonth() + 1 ? 1 : 0)
  return wholeDays(new Date(year, month - 1, 1), new Date(year, month, 0))
}

/**
 * The periods of commissions: 0 today, 1 this month, 2 and 3 the last months up to today, and from 4 on the months by their
 * numbers. The settlement service expects local times.
 */
export function earningsPeriod(changeTimeType: number, now = serverTime()) {
  const named = (['today', 'thisMonth', 'threeMonths', 'halfYear'] as const)[changeTimeType]
  const [from, until] = named ? daysOf(named, now) : monthOfYear(changeTimeType - 3, now)
  return { startDate: dateText(from, 'Y/n/j 00:00:00'), endDate: dateText(until, 'Y/n/j 23:59:59') }
}
