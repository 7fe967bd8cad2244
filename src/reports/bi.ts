import { GetUTCDateStr, readDate } from '@/common'
import { wholeDays, type ChosenDays } from '@/lists'
import { pageAddress, stored, type PageQuery } from '@/platform'
import { utcBounds } from './bounds'

/** The periods of all BI pages, by the numbers with which these hand them on. After them come own days. */
export const biPeriods = ['today', 'yesterday', 'thisMonth', 'lastMonth'] as const
const ownDays = biPeriods.length

/** What the BI pages are asked at least. */
export interface BiQuestion {
  days: ChosenDays
  ouIds: number[]
  ouName: string
  /** Own days that the page of periods has found to be one day: today or yesterday. */
  isDay?: boolean
}

const indexOf = (days: ChosenDays) => {
  const index = (biPeriods as readonly unknown[]).indexOf(days)
  return index < 0 ? ownDays : index
}
export const dateTypeOf = (days: ChosenDays) => indexOf(days) + 1

/** A period as the services of BI want it. */
export function biBounds(days: ChosenDays) {
  const [dateTimeStart, dateTimeEnd] = utcBounds(days)
  return { dateTimeStart, dateTimeEnd }
}

/** How one BI page hands its question to another, and how that reads it. Some pages take all but the period in one record, `obj`. */
export const biAddress = (route: string, { days, ouIds, ouName }: BiQuestion, asObject = false) => {
  const who = { ouName, ouIds }
  return pageAddress(route, {
    ...(asObject ? { obj: { ...who, ...biBounds(days) } } : who),
    ...biBounds(days),
    topIndex: indexOf(days),
  })
}
export function daysHanded({
  topIndex,
  dateTimeStart,
  dateTimeEnd,
}: Partial<Record<'topIndex' | 'dateTimeStart' | 'dateTimeEnd', unknown>>): ChosenDays {
  const [first, last] = [dateTimeStart, dateTimeEnd].map((bound) => String(bound ?? ''))
  const isKnown = [first, last].every((bound) => bound && !Number.isNaN(readDate(bound).getTime()))
  return (topIndex !== '' && biPeriods[Number(topIndex)]) || (isKnown ? wholeDays(first, last) : 'today')
}
export const daysGiven = (query: PageQuery, index = 'topIndex') =>
  daysHanded({
    topIndex: query.text(index),
    dateTimeStart: query.text('dateTimeStart'),
    dateTimeEnd: query.text('dateTimeEnd'),
  })

/** The period that was chosen on the page of periods, for the header that opened it. */
export const dateList = stored<{ dateTimeStart: string; dateTimeEnd: string; type: number }>('dateList', {
  in: 'session',
  until: 'signOut',
})
export const writtenDays = ([from, to]: readonly [Date, Date]) => ({
  dateTimeStart: GetUTCDateStr(from),
  dateTimeEnd: GetUTCDateStr(to),
})
