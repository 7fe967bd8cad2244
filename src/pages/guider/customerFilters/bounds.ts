import { GetUTCDateStr, serverTime } from '@/common'
import type { Bounds } from '@/guider/customers'
import type { Choice } from '@/guider/messages'

/** The first or the last moment of the local day this many days from now. */
function bound(now: Date, which: 'start' | 'end', days = 0) {
  return GetUTCDateStr(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days), which)
}
const picked = (day: string, which: 'start' | 'end') => GetUTCDateStr(day, which)

/** The bounds of "100-500", "1000+" and "1000以上"; custom ones as they were typed. Empty where all are meant. */
export function numbersOf({ quick, from, to }: Choice): Bounds | null {
  const [first, last] = quick ? [/^\d+/.exec(quick)?.[0], /-(\d+)$/.exec(quick)?.[1]] : [from, to]
  return first || last ? { startValue: first ? Number(first) : null, endValue: last ? Number(last) : null } : null
}

const daysBack: Record<string, number> = { 今天: 0, 近7天: 6, 近30天: 29 }
/** When members made a purchase or joined. */
export function daysOfMembers({ quick, from, to }: Choice, now = serverTime()): Bounds | null {
  if (quick in daysBack) return { startValue: bound(now, 'start', -daysBack[quick]), endValue: bound(now, 'end') }
  return from || to
    ? { startValue: from ? picked(from, 'start') : null, endValue: to ? picked(to, 'end') : null }
    : null
}

/** The days in which fans began to follow, with the service's own bounds, some of which end tomorrow. */
export function daysOfFans({ quick, from, to }: Choice, now = serverTime()): [begin: string, end: string] {
  if (from || to)
    return [from ? picked(from, 'start') : picked('1970-10-01', 'start'), to ? picked(to, 'end') : bound(now, 'end', 1)]
  const firstDay = new Date(now.getFullYear(), quick === '今年' ? 0 : now.getMonth(), 1)
  switch (quick) {
    case '今日':
      return [bound(now, 'start'), bound(now, 'end')]
    case '近7天':
      return [bound(now, 'start', -6), bound(now, 'end', 1)]
    case '本月':
      return [GetUTCDateStr(firstDay, 'start'), bound(now, 'end')]
    case '今年':
      return [GetUTCDateStr(firstDay, 'start'), bound(now, 'end', 1)]
    default:
      return ['', '']
  }
}

export const durationOptions = [
  { text: '1个月', language: 'oneMonth', months: 1 },
  { text: '2个月', language: 'twoMonths', months: 2 },
  { text: '6个月', language: 'sixMonths', months: 6 },
  { text: '1年以上', language: 'overOneYear', months: 12 },
  { text: '2年以上', language: 'overTwoYears', months: 24 },
]
/**
 * The day this many months ago. If the earlier month has no such day, it is one of the first days of the following
 * month.
 */
export function followedSince(text: string, now = serverTime()) {
  const chosen = durationOptions.find((option) => option.text === text)
  return chosen ? new Date(now.getFullYear(), now.getMonth() - chosen.months, now.getDate()).toISOString() : ''
}

/** The chosen bounds as a text. */
export const choiceText = ({ quick, from, to }: Choice) =>
  quick || (from || to ? `${from || '不限'} – ${to || '不限'}` : '')
/** Whether the first bound is higher than the last. */
export const isReversed = ({ from, to }: Choice, isNumber: boolean) =>
  !!from && !!to && (isNumber ? Number(from) > Number(to) : from > to)
