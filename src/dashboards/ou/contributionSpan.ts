import { dateText } from '@/common'

/** This year in the chain's time zone, in the format of the service. */
export function contributionSpan(year: number) {
  const hours = 8 * 3_600_000
  const timeText = (date: number) => dateText(date, 'Y-m-d H:i:s')
  return {
    Sdate: timeText(new Date(year, 0, 1).getTime() - hours),
    Edate: timeText(new Date(year + 1, 0, 1).getTime() - 1 - hours - 1),
  }
}
