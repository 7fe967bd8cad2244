import type { Translate } from '@/api'

const dayStart = (daysAgo: number) => {
  const day = new Date()
  day.setDate(day.getDate() - daysAgo)
  return day.setHours(0, 0, 0, 0)
}
const dayEnd = (daysAgo: number) => new Date(dayStart(daysAgo)).setHours(23, 59, 59, 999)

/** The periods that are asked for with one tap: from and to, in days before today. */
export const periods = { today: [0, 0], yesterday: [1, 1], last7days: [6, 0], last30days: [29, 0] } as const
export type Period = keyof typeof periods

/** The first and last moment of a period. */
export const boundsOf = (period: Period) => {
  const [from, to] = periods[period]
  return [new Date(dayStart(from)).toISOString(), new Date(dayEnd(to)).toISOString()] as const
}

/** The periods as tabs. */
export const periodTabs = (t: Translate) => [
  { value: 'today' as Period, text: t('today', '今天') }, { value: 'yesterday' as Period, text: t('yesterday', '昨天') },
  { value: 'last7days' as Period, text: t('last7days', '近7天') }, { value: 'last30days' as Period, text: t('last30days', '近30天') },
]
