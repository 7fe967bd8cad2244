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
  return { billDateStart: new Date(dayStart(from)).toISOString(), billDateEnd: new Date(dayEnd(to)).toISOString() }
}
