import { GetUTCDateStr, serverTime } from '@/common'
import { daysOf, type ChosenDays } from '@/lists'

/** The first and last second of a period, as of now, in the format that most services expect. */
export const utcBounds = (days: ChosenDays) =>
  daysOf(days, serverTime()).map((date) => GetUTCDateStr(date)) as [from: string, to: string]
