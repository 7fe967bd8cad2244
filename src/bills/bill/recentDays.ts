import { GET_DAY, isKnownDate, readDate } from '@/common'
import type { RecentBill } from './kind'

/**
 * The days in which a list shows a new bill whose save got no answer: from the save to today, extended to the date that
 * the user has entered if the list filters by that.
 */
export function recentDays(since: Date, ownDate?: string | Date): [from: Date, to: Date] {
  const day = readDate(ownDate || since)
  const [from, to] = [new Date(day).setHours(0, 0, 0, 0), new Date(day).setHours(23, 59, 59, 999)]
  return [new Date(Math.min(since.getTime(), from)), new Date(Math.max(GET_DAY(0, 'end').getTime(), to))]
}

/** Excludes bills from before the save, which the list also returns if the entered date is long ago. */
export const madeSince =
  (since: Date) =>
  ({ createdTime }: Pick<RecentBill, 'createdTime'>) =>
    !isKnownDate(createdTime) || readDate(createdTime) >= since
