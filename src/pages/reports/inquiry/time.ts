import type { Text } from '@/api'
import { dateText } from '@/common'
import type { Span } from '@/lists'

/** The kinds of an inquiry, by the names under which pages pass them on. */
export const kinds = {
  日报: {
    text: ['dayReport', '日报'],
    start: (date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()),
    next: (date) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1),
    form: 'Y-m-d',
  },
  月报: {
    text: ['monthReport', '月报'],
    start: (date) => new Date(date.getFullYear(), date.getMonth(), 1),
    next: (date) => new Date(date.getFullYear(), date.getMonth() + 1, 1),
    form: 'Y年 m月',
  },
  年报: {
    text: ['yearReport', '年报'],
    start: (date) => new Date(date.getFullYear(), 0, 1),
    next: (date) => new Date(date.getFullYear() + 1, 0, 1),
    form: 'Y年',
  },
} satisfies Record<string, { text: Text; start: (date: Date) => Date; next: (date: Date) => Date; form: string }>
export type KindName = keyof typeof kinds

export interface InquiryTime {
  kind: KindName
  /** A day within the period. Without it, the present time is used. */
  picked?: Date
}

export interface TimeRules {
  /** A day report begins with yesterday. */
  beginsYesterday?: boolean
  /** A running month or year that the user picked ends now, not yesterday. */
  untilNow?: boolean
}

const second = 1000

/** The bounds of the period as of `now`. The current month normally ends yesterday, so it is empty on its first day. */
export function boundsOf({ kind, picked }: InquiryTime, { beginsYesterday, untilNow }: TimeRules, now: Date): Span {
  const { start, next } = kinds[kind]
  const today = kinds.日报.start(now)
  const date =
    picked ??
    (kind === '日报' && beginsYesterday ? new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1) : now)
  const [from, after] = [start(date), next(date)]
  const isRunning = from <= now && now < after
  if (!isRunning) return [from, new Date(after.getTime() - second)]
  return [from, kind === '日报' || (picked && untilNow) ? now : new Date(today.getTime() - second)]
}

/** The first day that will have figures, if it is still to come. */
export function upcomingFigureDay([from, until]: Span) {
  return until < from ? new Date(from.getFullYear(), from.getMonth(), from.getDate() + 1) : undefined
}

export const timeText = ({ kind }: InquiryTime, [from]: Span) => dateText(from, kinds[kind].form)
