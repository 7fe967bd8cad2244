import { untranslated, type Text } from '@/api'
import { dateText, dayText, plainDay, spanText } from '@/common'

/** 1 a day, 2 a week from Monday on, 3 a month, 4 a year. */
export type Mode = 1 | 2 | 3 | 4
export const modes: { value: Mode; text: Text }[] = [
  { value: 1, text: ['byDay', '日'] },
  { value: 2, text: ['byWeek', '周'] },
  { value: 3, text: ['byMonth', '月'] },
  { value: 4, text: ['byYear', '年'] },
]

const timeText = (date: Date | number) => dateText(date, 'Y-m-d H:i:s')

/** The first moment of the period that contains a day, or of the one that is `further` periods later. */
export function startOf(mode: Mode, of: Date | number, further = 0): Date {
  const date = new Date(of)
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()]
  if (mode === 4) return new Date(year + further, 0, 1)
  if (mode === 3) return new Date(year, month + further, 1)
  if (mode === 2) return new Date(year, month, day - ((date.getDay() + 6) % 7) + further * 7)
  return new Date(year, month, day + further)
}

export function labelOf(mode: Mode, start: Date | number, t = untranslated) {
  if (mode === 4) return t('yearNumber', '{0}年', dateText(start, 'Y'))
  if (mode === 3) return t('monthOfYear', '{0}年 {1}月', dateText(start, 'Y'), dateText(start, 'm'))
  return mode === 1 ? dayText(start) : spanText([start, startOf(1, start, 6)])
}

/** The bounds of a month in China, as UTC times. */
function monthBounds(start: Date, last: Date) {
  return { startDate: `${plainDay(startOf(1, start, -1))} 16:00:00`, endDate: `${plainDay(last)} 15:59:59` }
}
/** A whole month up to its last day, even if it isn't over yet. The list begins with such a month. */
export const wholeMonth = (start: Date) => monthBounds(start, startOf(1, startOf(3, start, 1), -1))

/**
 * The bounds as the service expects them. Only the bounds of months are converted to UTC. The current day or year ends
 * now, the current month ends today, and the current week ends on its Sunday.
 */
export function boundsOf(mode: Mode, start: Date, now: Date) {
  const isNow = startOf(mode, now).getTime() === start.getTime()
  if (mode === 3) return isNow ? monthBounds(start, now) : wholeMonth(start)
  return {
    startDate: timeText(start),
    endDate: timeText(isNow && mode !== 2 ? now : startOf(mode, start, 1).getTime() - 1000),
  }
}
