import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { plainDay } from '@/common'
import AppDate from './AppDate.vue'
import AppDateRange from './AppDateRange.vue'

const tap = (text: string) =>
  vi.waitFor(() => {
    const found = [...document.body.querySelectorAll<HTMLElement>('button, .van-calendar__day')].find(
      (element) => element.textContent?.trim() === text,
    )
    if (!found) throw new Error(`${text} is not there`)
    found.click()
  })
const today = plainDay(new Date())
let field: { unmount: () => void }
afterEach(() => field.unmount())

test.each([
  ['a day', { modelValue: '2024-02-10' }, ['2024-02-10', '29'], ['2024-02-29']],
  [
    'a time',
    { modelValue: '2024-02-10 08:30:05', withTime: true },
    ['2024-02-10 08:30:05', '29', '确定'],
    ['2024-02-29 08:30:05'],
  ],
  [
    'a birthday, many years away',
    { modelValue: '2024-02-10' },
    ['2024-02-10', '2024年2月', '1985', '6月', '18'],
    ['1985-06-18'],
  ],
  [
    'nothing more, though a later step needs it',
    { modelValue: '2024-02-10', required: true, mayClear: true },
    ['2024-02-10', '清除'],
    [''],
  ],
  ['nothing more', { modelValue: '2024-02-10' }, ['2024-02-10', '清除'], ['']],
  [
    'today, where a record has the year that means none',
    { modelValue: '0001-01-01T00:00:00', required: true },
    ['今天'],
    [today],
  ],
] as const)('a date field emits %s', async (_case, props, taps, emitted) => {
  const date = (field = mount(AppDate, { attachTo: document.body, props: { label: '日期', ...props } }))
  for (const text of taps) await tap(text)
  expect(date.emitted('update:modelValue')).toEqual([emitted])
})

test('choosing the same day again changes nothing', async () => {
  const props = { label: '日期', modelValue: '2024-02-10T08:30:00' }
  const date = (field = mount(AppDate, { attachTo: document.body, props }))
  for (const text of ['2024-02-10', '10']) await tap(text)
  expect(date.emitted('update:modelValue')).toBeUndefined()
})

test('确定 takes the hour at which a turning wheel of the time picker will stop', async () => {
  const props = { label: '日期', modelValue: '2024-02-10 08:30:05', withTime: true }
  const date = (field = mount(AppDate, { attachTo: document.body, props }))
  await tap('2024-02-10 08:30:05')
  const hours = await vi.waitUntil(() => document.querySelector('.van-picker-column'))
  for (const [type, clientY] of [
    ['touchstart', 200],
    ['touchmove', 128],
    ['touchend', 128],
  ] as const)
    hours.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches: [{ clientX: 0, clientY }] }))
  await tap('确定')
  await vi.waitFor(() =>
    expect(date.emitted('update:modelValue')).toEqual([[expect.stringMatching(/^2024-02-10 (?!08)..:30:05$/)]]),
  )
})

test("a tap on 今天 isn't also a tap on its row, because an iPhone would then open the calendar", () => {
  const date = (field = mount(AppDate, { props: { label: '日期', required: true } }))
  const click = new MouseEvent('click', { cancelable: true })
  date.find('.date-now').element.dispatchEvent(click)
  expect(click.defaultPrevented).toBe(true)
})

test('a range includes the whole last day', async () => {
  const span = (field = mount(AppDateRange, {
    attachTo: document.body,
    props: { label: '期间', from: new Date(2024, 1, 1), to: new Date(2024, 1, 2) },
  }))
  for (const text of ['2024-02-01 – 2024-02-02', '5', '6']) await tap(text)
  expect(span.emitted('choose')).toEqual([[new Date(2024, 1, 5), new Date(2024, 1, 6, 23, 59, 59, 999)]])
})
