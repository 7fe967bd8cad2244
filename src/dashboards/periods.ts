import { computed, type Ref } from 'vue'
import { untranslated, type Translate } from '@/api'
import { dateText, plainDay, serverTime } from '@/common'
import { todayOnline } from '@/store'

/** The periods above a dashboard's sections. On 1 January there is no yesterday in this year. */
export function dashboardPeriods(today = new Date(todayOnline.value), t = untranslated) {
  const span = (from: Date, until: Date) => t('fromUntil', '{0}至{1}', plainDay(from), plainDay(until))
  const [year, month, date] = [today.getFullYear(), today.getMonth(), today.getDate()]
  const yearStart = new Date(year, 0, 1)
  const yesterday = new Date(year, month, month || date > 1 ? date - 1 : date)
  return {
    untilYesterday: span(yearStart, yesterday),
    untilToday: span(yearStart, today),
    /** In January the whole last year. */
    untilLastMonth: month
      ? span(yearStart, new Date(year, month, 0))
      : span(new Date(year - 1, 0, 1), new Date(year - 1, 11, 31)),
  }
}

/** The period of figures that include today's, with the time at which they arrived. */
export const periodUntilNow = ({ answer }: { answer: Readonly<Ref<unknown>> }, t: Translate) =>
  computed(() => {
    const { untilToday } = dashboardPeriods(undefined, t)
    return answer.value ? `${untilToday} ${dateText(serverTime(), 'H:i')}` : untilToday
  })
