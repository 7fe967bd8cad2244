import { GetUTCDateStr } from '@/common'
import { daysOf, type ChosenDays } from '@/lists'

/** The first and the last second of the days that are meant now, as most services want them. */
export const utcBounds = (days: ChosenDays) =>
  daysOf(days, new Date()).map((date) => GetUTCDateStr(date)) as [from: string, to: string]
