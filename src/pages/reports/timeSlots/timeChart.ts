import type { Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { ChosenDays } from '@/lists'
import { chartOf } from '@/reports/shown'
import { kindOf, weekdayNames, type KindName, type TimeRow } from './kinds'

const colors = ['#8673FF', '#62BD54', '#FF4949', '#fceb05', '#ec05fc']
const curved = { isCurved: true }
/** Weeks run from Monday to Sunday; a Sunday is numbered 0 or 7. */
const fromMonday = [1, 2, 3, 4, 5, 6, 0]

/** The rows of a period as lines: sales, and their growth. Weeks are drawn on top of each other. */
export function timeChart(kind: KindName, rows: readonly TimeRow[], t: Translate, days: ChosenDays) {
  const percent = (value: number | null) => FLOAT_CALC.multiply(value ?? 0, 100)
  const lines = (
    chartRows: readonly TimeRow[],
    amount: 'payamount' | 'dayAvgBusinessAmount',
    names: [string, string, string],
  ) => [
    { name: names[0], color: colors[0], values: chartRows.map((row) => row[amount]) },
    { name: names[1], color: colors[1], values: chartRows.map((row) => percent(row.onYearRate)), isRate: true },
    { name: names[2], color: colors[2], values: chartRows.map((row) => percent(row.qoqRate)), isRate: true },
  ]
  if (kind === 'week') {
    const ofWeekday = (row: TimeRow, weekday: number) =>
      row.dayList?.find(({ week }) => week % 7 === weekday)?.payamount ?? 0
    const weeks = [...rows].sort((one, other) => one.week - other.week)
    return chartOf(
      fromMonday.map((weekday) => t(...weekdayNames[weekday])),
      weeks.map((row, index) => ({
        name: kindOf(kind).name(row, t, days),
        color: colors[index],
        values: row.dayList ? fromMonday.map((weekday) => ofWeekday(row, weekday)) : [],
      })),
      { ...curved, inView: 10 },
    )
  }
  if (kind === 'weekday') {
    const rowsFromMonday = fromMonday.flatMap((weekday) => rows.find(({ weekDay }) => weekDay === weekday) ?? [])
    return chartOf(
      rowsFromMonday.map((row) => kindOf(kind).name(row, t, days)),
      lines(rowsFromMonday, 'dayAvgBusinessAmount', [
        t('dayAvgBusinessAmount', '日均营业额'),
        t('daysonYearRate', '日均同比'),
        t('daysqoqRate', '日均环比'),
      ]),
      { ...curved, inView: 10 },
    )
  }
  return chartOf(
    rows.map((row) => kindOf(kind).name(row, t, days)),
    lines(rows, 'payamount', [t('salesAmount', '销售金额'), t('Yearonyear', '同比'), t('ringRatio', '环比')]),
    { ...curved, inView: 4 },
  )
}
