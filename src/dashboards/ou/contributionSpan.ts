import { dateText } from '@/common'

/** The year by the chain's clock, as its service wants it. */
export function contributionSpan(year: number) {
  const hours = 8 * 3_600_000
  const written = (date: number) => dateText(date, 'Y-m-d H:i:s')
  return {
    Sdate: written(new Date(year, 0, 1).getTime() - hours),
    Edate: written(new Date(year + 1, 0, 1).getTime() - 1 - hours - 1),
  }
}
