import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { dateText, spanText } from '@/common'
import { todayOnline } from '@/store'
import PeriodTabs from './PeriodTabs.vue'
import { daysOf, monthOf, widerDays, wholeDays, type Period } from './periods'

const written = (days: readonly Date[]) => days.map((day) => dateText(day, 'Y-m-d H:i:s')).join(' ')
const from = (day: string) => `${day} 00:00:00`
const to = (day: string) => `${day} 23:59:59`

test.each<[Period, now: string, first: string, last: string]>([
  ['today', '2026-03-01', '2026-03-01', '2026-03-01'],
  ['yesterday', '2026-03-01', '2026-02-28', '2026-02-28'],
  ['thisWeek', '2026-03-01', '2026-02-23', '2026-03-01'],
  ['thisWeek', '2026-03-02', '2026-03-02', '2026-03-08'],
  ['last7days', '2026-03-01', '2026-02-23', '2026-03-01'],
  ['last30days', '2026-03-01', '2026-01-31', '2026-03-01'],
  ['thisMonth', '2026-02-10', '2026-02-01', '2026-02-28'],
  ['lastMonth', '2026-01-31', '2025-12-01', '2025-12-31'],
  ['oneMonth', '2026-03-28', '2026-02-28', '2026-03-28'],
  ['oneMonth', '2026-03-29', '2026-02-26', '2026-03-29'],
  ['oneMonth', '2026-03-30', '2026-02-27', '2026-03-30'],
  ['oneMonth', '2026-03-31', '2026-02-28', '2026-03-31'],
  ['threeMonths', '2026-01-20', '2025-10-20', '2026-01-20'],
  ['threeMonthsAgo', '2026-01-20', '2025-10-01', '2025-10-31'],
  ['threeMonthEnds', '2026-02-10', '2025-11-30', '2026-02-28'],
  ['sixMonthEnds', '2026-06-30', '2025-12-31', '2026-06-30'],
  ['halfYear', '2026-03-31', '2025-09-30', '2026-03-31'],
  ['thisYear', '2026-03-31', '2026-01-01', '2026-12-31'],
  ['yearToDate', '2026-03-31', '2026-01-01', '2026-03-31'],
  ['lastYear', '2026-03-31', '2025-01-01', '2025-12-31'],
])('the period %s on %s has the right first and last day', (period, now, first, last) => {
  expect(written(daysOf(period, new Date(`${now}T23:59:59`)))).toBe(`${from(first)} ${to(last)}`)
})

test('months are counted across the turn of the year', () => {
  expect(written(monthOf(-2, new Date(2026, 0, 31)))).toBe(`${from('2025-11-01')} ${to('2025-11-30')}`)
})

test('the tab of an earlier month has its new number when a month begins', async () => {
  todayOnline.value = 'Sun Jan 31 2027'
  const t = (_key: string, text: string, value?: unknown) => text.replace('{0}', String(value))
  const tabs = mount(PeriodTabs, { props: { t, periods: ['twoMonthsAgo'] } })
  expect(tabs.text()).toBe('11月')
  todayOnline.value = 'Mon Feb 01 2027'
  await nextTick()
  expect(tabs.text()).toBe('12月')
})

test('the offer of older days includes the days that were chosen, however long ago they are', () => {
  expect(widerDays(wholeDays('2025-01-05', '2025-01-06'), ['today'])![0]).toEqual(new Date(2025, 0, 5))
})

test('each tap on a period emits it, even on the chosen one, and custom days are whole and shown', async () => {
  const tabs = mount(PeriodTabs, {
    attachTo: document.body,
    props: {
      t: (_key: string, text: string) => text,
      periods: ['today', ['last7days', ['NearlyWeek', '近一周']]],
      custom: true,
      modelValue: 'today',
    },
  })
  const tap = (text: string) =>
    vi.waitFor(() =>
      [...document.body.querySelectorAll<HTMLElement>('button, .van-calendar__day')]
        .find((element) => element.textContent?.trim() === text)!
        .click(),
    )
  for (const text of ['今日', '近一周', '自定义', '5', '6']) await tap(text)
  const own = [new Date(new Date().setDate(5)), new Date(new Date().setDate(6))]
  const emitted = tabs.emitted('update:modelValue')!.map(([days]) => days)
  expect(emitted).toEqual([
    'today',
    'last7days',
    [new Date(own[0].setHours(0, 0, 0, 0)), new Date(own[1].setHours(23, 59, 59, 999))],
  ])
  await tabs.setProps({ modelValue: emitted[2] as [Date, Date] })
  expect(tabs.get('[aria-selected=true]').text()).toBe(spanText([own[0], own[1]]))
  tabs.unmount()
})
