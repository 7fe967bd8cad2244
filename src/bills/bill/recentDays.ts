import { GET_DAY, isKnownDate, readDate } from '@/common'
import type { RecentBill } from './kind'

/**
 * The days in which the list of a kind has a new bill whose save got no answer: from the save to today, and the date that its
 * user has given it, where the list goes by that.
 */
export function recentDays(since: Date, ownDate?: string | Date): [from: Date, to: Date] {
  const own = readDate(ownDate || since)
  const [from, to] = [new Date(own).setHours(0, 0, 0, 0), new Date(own).setHours(23, 59, 59, 999)]
  return [new Date(Math.min(since.getTime(), from)), new Date(Math.max(GET_DAY(0, 'end').getTime(), to))]
}

/** Where that date is long ago, the list has bills from before the save, too: none of them can be the new one. */
export const madeSince =
  (since: Date) =>
  ({ createdTime }: Pick<RecentBill, 'createdTime'>) =>
    !isKnownDate(createdTime) || readDate(createdTime) >= since
