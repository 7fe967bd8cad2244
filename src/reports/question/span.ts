import { readDate, serverTime } from '@/common'
import type { Translate } from '@/api'
import { daysOf, type ChosenDays } from '@/lists'
import { dialogs, toast } from '@/platform'

const day = 86_400_000
const longest = 31

export interface SpanTexts {
  backwards: string
  tooLong: string
  /** Allows a single moment as a period. */
  mayBeEmpty?: boolean
}

/** Checks a period, and tells the user when it ends before it begins or is too long. */
export function checkPeriod(from: string, until: string, { backwards, tooLong, mayBeEmpty }: SpanTexts) {
  const length = readDate(until).getTime() - readDate(from).getTime()
  const fault =
    length < 0 || (!length && !mayBeEmpty) ? backwards : Math.round(length / day) > longest ? tooLong : undefined
  if (fault) void tellFault(fault)
  return !fault
}

export const tellFault = (content: string, title = '提示') => dialogs.alert({ title, content, confirmText: '我知道了' })

/** Whether a period is at most a year, as some reports require. If not, the user is told. */
export function withinYear(days: ChosenDays, t: Translate) {
  const [from, until] = daysOf(days, serverTime())
  const isIt = until < new Date(from.getFullYear() + 1, from.getMonth(), from.getDate())
  if (!isIt) toast(t('atMostYear', '日期范围不超过1年'))
  return isIt
}
