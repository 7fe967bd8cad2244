import type { Text } from '@/bills'

const hours24 = 86_400_000

const startOfDay = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate())
const daysBack = (now: Date, days: number) => startOfDay(new Date(now.getTime() - days * hours24))
const second = (date: Date) => new Date(date.getTime() - 1000)

/** The day tabs of a statement, and the time that each of them covers. */
export const periods: { text: Text; of: (now: Date) => [from: Date, to: Date] }[] = [
  { text: ['toDay', '今天'], of: (now) => [startOfDay(now), now] },
  { text: ['YesterDays', '昨天'], of: (now) => [daysBack(now, 1), second(startOfDay(now))] },
  { text: ['PlaceholderAndDays', '{0}天', 7], of: (now) => [second(daysBack(now, 6)), second(daysBack(now, -1))] },
  { text: ['PlaceholderAndDays', '{0}天', 30], of: (now) => [new Date(now.getTime() - 30 * hours24), now] },
]
