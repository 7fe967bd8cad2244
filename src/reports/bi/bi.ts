import { GetUTCDateStr, readDate } from '@/common'
import { wholeDays, type ChosenDays } from '@/lists'
import { pageAddress, stored, type PageQuery } from '@/platform'
import { utcBounds } from '../question/bounds'

/** The periods of all BI pages, by the numbers in their addresses. Custom days have the next number. */
export const biPeriods = ['today', 'yesterday', 'thisMonth', 'lastMonth'] as const
const ownDays = biPeriods.length

/** The least that every BI page's question contains. */
export interface BiQuestion {
  days: ChosenDays
  ouIds: number[]
  ouName: string
  /** Whether the custom days are a single day, today or yesterday. */
  isDay?: boolean
}

const indexOf = (days: ChosenDays) => {
  const index = (biPeriods as readonly unknown[]).indexOf(days)
  return index < 0 ? ownDays : index
}
export const dateTypeOf = (days: ChosenDays) => indexOf(days) + 1

/** A period in the format of the BI services. */
export function biBounds(days: ChosenDays) {
  const [dateTimeStart, dateTimeEnd] = utcBounds(days)
  return { dateTimeStart, dateTimeEnd }
}

/**
 * The address that passes a question from one BI page to the next. Some pages expect everything but the period in one record,
 * `obj`.
 */
export const biAddress = (route: string, { days, ouIds, ouName }: BiQuestion, asObject = false) => {
  const who = { ouName, ouIds }
  return pageAddress(route, {
    ...(asObject ? { obj: { ...who, ...biBounds(days) } } : who),
    ...biBounds(days),
    topIndex: indexOf(days),
  })
}
export function readDays({
  topIndex,
  dateTimeStart,
  dateTimeEnd,
}: Partial<Record<'topIndex' | 'dateTimeStart' | 'dateTimeEnd', unknown>>): ChosenDays {
  const [first, last] = [dateTimeStart, dateTimeEnd].map((bound) => String(bound ?? ''))
  const isKnown = [first, last].every((bound) => bound && !Number.isNaN(readDate(bound).getTime()))
  return (topIndex !== '' && biPeriods[Number(topIndex)]) || (isKnown ? wholeDays(first, last) : 'today')
}
export const daysInAddress = (query: PageQuery, index = 'topIndex') =>
  readDays({
    topIndex: query.text(index),
    dateTimeStart: query.text('dateTimeStart'),
    dateTimeEnd: query.text('dateTimeEnd'),
  })

/** The period chosen on the periods page, for the header that opened it. */
export const dateList = stored<{ dateTimeStart: string; dateTimeEnd: string; type: number }>('dateList', {
  in: 'session',
  until: 'signOut',
})
export const writtenDays = ([from, to]: readonly [Date, Date]) => ({
  dateTimeStart: GetUTCDateStr(from),
  dateTimeEnd: GetUTCDateStr(to),
})
