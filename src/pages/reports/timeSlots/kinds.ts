import type { Text, Translate } from '@/api'
import { dateText, fullDayText, readDate, serverTime } from '@/common'
import { daysOf, type ChosenDays, type Period } from '@/lists'
import { utcBounds } from '@/reports/question'
import type { ReportColumn } from '@/reports/shown'

/** One part of a period, or the sales of a shop or clerk in it. Rates are fractions. */
export interface TimeRow {
  /** The row's position in the list. */
  seq: number
  startValue: number
  endValue: number
  basTimeConfigId: number
  dataTime: string
  week: number
  weekDay: number
  weekStartTime: string
  weekEndTime: string
  dayList?: { week: number; payamount: number }[]
  payamount: number
  customerPrice: number
  /** The service for time slots spells it like this. */
  cusomerPrice: number
  dayAvgBusinessAmount: number
  saleDiscount: number
  closeRate: number | null
  associateRate: number | null
  qoqRate: number | null
  onYearRate: number | null
  shopId?: number
  shopName?: string
  employeeName?: string
}

export interface TimeQuestion {
  kind: KindName
  days: ChosenDays
  ouId: number
  ouName: string
  /** The weakest first. */
  ascending: boolean
}

export const weekdayNames: Text[] = [
  ['367sun', '星期天'],
  ['POSMonday', '星期一'],
  ['POSTuesday', '星期二'],
  ['367wed', '星期三'],
  ['367thu', '星期四'],
  ['367fri', '星期五'],
  ['367sat', '星期六'],
]
const hour = (value: number) => `${String(value).padStart(2, '0')}:00`

const money = (key: keyof TimeRow, ...text: Text): ReportColumn<TimeRow> => ({ key, text, form: 'money' })
/** Without a value to compare with, growth is 0. */
const rate = (key: 'closeRate' | 'associateRate' | 'qoqRate' | 'onYearRate', ...text: Text): ReportColumn<TimeRow> => ({
  key,
  text,
  form: 'rate',
  value: (row) => row[key] ?? 0,
})
const sales = money('payamount', 'salesAmount', '销售金额')
const growth = [rate('qoqRate', 'ringRatio', '环比'), rate('onYearRate', 'Yearonyear', '同比')]
const ofDay = [
  sales,
  money('customerPrice', 'customerUnitPrice', '客单价'),
  rate('associateRate', 'jointRate', '连带率'),
  money('saleDiscount', 'AverageDiscount', '平均折扣'),
  ...growth,
]
const ofWeek = [sales, money('dayAvgBusinessAmount', 'dayAvgBusinessAmount', '日均营业额'), ...ofDay.slice(1)]

const months = ['thisMonth', 'lastMonth', 'twoMonthsAgo', 'threeMonthsAgo'] as const
/** Weeks are requested by their month. */
const monthOf = (days: ChosenDays) => {
  const [first] = daysOf(days, serverTime())
  return { year: first.getFullYear(), month: first.getMonth() + 1 }
}
const boundsOf = (days: ChosenDays) => {
  const [startTime, endTime] = utcBounds(days)
  return { startTime, endTime }
}

export interface TimeKind {
  text: Text
  /** The name of its set of columns. With "Shop" or "Employee" added, that of its details. */
  set: string
  periods: readonly (Period | readonly [Period, Text])[]
  method: string
  /** The method that sums up one of its rows. */
  totals: string
  /** The fields of the request for the period. */
  periodFields: (days: ChosenDays) => object
  /** The fields of the request for one row. */
  askedOf?: (row: TimeRow) => object
  name: (row: TimeRow, t: Translate, days: ChosenDays) => string
  below?: (row: TimeRow) => string
  columns: ReportColumn<TimeRow>[]
}

const weekBounds = ({ weekStartTime, weekEndTime }: TimeRow) =>
  `${fullDayText(weekStartTime)}~${fullDayText(weekEndTime)}`

/** The field with a row's name, where a period is split by shop or by clerk. */
export const nameColumns = (t: Translate): Record<'shop' | 'clerk', ReportColumn<TimeRow>> => ({
  shop: { key: 'shopName', text: ['StoreName', '店铺'], frozen: true },
  clerk: {
    key: 'employeeName',
    text: ['employeeName', '店员'],
    frozen: true,
    value: ({ employeeName }) => employeeName || t('noClerk', '未指定店员'),
  },
})

/** The ways to split a time. */
export const kinds = {
  time: {
    text: ['biStoreTimeSlotReport', '时间段分析'],
    set: 'time',
    periods: ['thisMonth', 'lastMonth', 'threeMonths', ['halfYear', ['sixMonth', '近六月']]],
    method: 'GetBiStoreTimeSlotReport',
    totals: 'GetBiStoreTimeSlotReportTotal',
    periodFields: boundsOf,
    askedOf: ({ startValue, endValue, basTimeConfigId }) => ({
      startTimeValue: startValue,
      endTimeValue: endValue,
      basTimeConfigDtlId: basTimeConfigId,
    }),
    name: ({ startValue, endValue }) => `${hour(startValue)}~${hour(endValue)}`,
    columns: [
      sales,
      money('cusomerPrice', 'customerUnitPrice', '客单价'),
      rate('closeRate', 'closeRate', '成交率'),
      ...growth,
    ],
  },
  day: {
    text: ['daybiStoreTimeSlotReport', '日分析'],
    set: 'day',
    periods: months,
    method: 'GetBiStoreDayOrMonthReport',
    totals: 'GetBiStoreDayOrMonthReportTotal',
    periodFields: boundsOf,
    name: ({ dataTime }) => fullDayText(dataTime),
    columns: ofDay,
  },
  week: {
    text: ['sevendaybiStoreTimeSlotReport', '周分析'],
    set: 'weekTotal',
    periods: months,
    method: 'GetBiStoreWeetReport',
    totals: 'GetBiStoreWeetReportTotal',
    periodFields: monthOf,
    askedOf: ({ week }) => ({ week }),
    name: ({ week }, t) => t('weekNumber', '第{0}周', week),
    below: weekBounds,
    columns: ofWeek,
  },
  weekday: {
    text: ['byWeekday', '按星期'],
    set: 'weekDetails',
    periods: months,
    method: 'GetBiStoreDayOrWeetDtlReport',
    totals: 'GetBiStoreWeetDtlReportTotal',
    periodFields: monthOf,
    askedOf: ({ weekDay }) => ({ weetNum: weekDay }),
    name: ({ weekDay }, t) => (weekdayNames[weekDay] ? t(...weekdayNames[weekDay]) : ''),
    columns: ofWeek,
  },
  month: {
    text: ['mothbiStoreTimeSlotReport', '月分析'],
    set: 'moth',
    periods: ['threeMonthEnds', 'sixMonthEnds', 'thisYear', 'lastYear'],
    method: 'GetBiStoreDayOrMonthReport',
    totals: 'GetBiStoreDayOrMonthReportTotal',
    periodFields: (days) => ({ ...boundsOf(days), isMonth: true }),
    columns: ofDay,
    // The period may include only the last day of its first month.
    name: ({ dataTime }, _t, days) =>
      isCut(dataTime, days) ? dateText(daysOf(days)[0], 'Y-m-d') : dateText(dataTime, 'Y-m'),
  },
} satisfies Record<string, TimeKind>
export type KindName = keyof typeof kinds

const isCut = (month: string, days: ChosenDays) => {
  const [first] = daysOf(days)
  return first.getDate() > 1 && dateText(first, 'Y-m') === dateText(month, 'Y-m')
}

/** The period of one row: its details always belong to it, whatever the list shows later. */
export function daysOfRow(kind: KindName, { dataTime }: TimeRow, days: ChosenDays): ChosenDays {
  if (kind !== 'day' && kind !== 'month') return days
  const date = readDate(dataTime)
  if (kind === 'day') return [date, date]
  const first = isCut(dataTime, days) ? daysOf(days)[0] : new Date(date.getFullYear(), date.getMonth(), 1)
  return [first, new Date(date.getFullYear(), date.getMonth() + 1, 0)]
}

export const kindOf = (name: KindName): TimeKind => kinds[name]
