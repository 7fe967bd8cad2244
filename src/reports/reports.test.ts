import { flushPromises } from '@vue/test-utils'
import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { locked } from './question/ask'
import { chartOf, ringOf } from './shown/charts'
import { completion } from './shown/completion'
import { shopMonthAddress } from './bi/shopMonth'
import { todayOnline } from '@/store'
import { useAnswer, useRowsWithFallback } from './question/useAnswer'
import { useAnsweredQuestion } from './question/useAnsweredQuestion'
import { useQuestion } from './question/useQuestion'
import { storage } from '#test/storage'

beforeEach(() => localStorage.clear())

test.each<[string, number, object, object]>([
  ['the office asks what it likes', 1, {}, { shopId: 99 }],
  ['a store user only gets their own shop, whatever the question says', 2, {}, { shopId: 11 }],
  ['in a list where the question has one', 2, { shop: 'shopIds' }, { shopId: 99, shopIds: [11] }],
  ['a customer’s user only gets that customer', 5, {}, { shopId: 99, customerSupplierId: 502 }],
])('the scope of a report question: %s', (_case, platformType, lock, expected) => {
  storage.set('platformType', platformType)
  storage.set('CurrentShop', { id: 11, name: '人民路店', code: 'S11' })
  storage.set('ContactDetail', { id: 502, contactCode: 'KH502', contactName: '晨光二店' })
  expect(locked({ shopId: 99 }, lock)).toEqual(expected)
})

test("a store user's question names the organisation in a text field, and keeps a list of names", () => {
  storage.set('platformType', 2)
  storage.set('ouName', '华东公司')
  storage.set('CurrentShop', { id: 11, name: '人民路店', code: 'S11' })
  expect([locked({ ouName: '人民路店' }), locked({ ouName: [] })]).toEqual([
    { ouName: '华东公司', shopId: 11 },
    { ouName: [], shopId: 11 },
  ])
})

test("a store user without a shop can't request a report, because it would cover everybody", () => {
  storage.set('platformType', 2)
  expect(() => locked({})).toThrow('请先在首页选择店铺')
})

test('a late answer never shows under a later question, and a repeated one keeps the last answer', async () => {
  const waiting: ((answer: string) => void)[] = []
  const scope = effectScope()
  const question = useQuestion({ days: 'today' })
  const { answer } = scope.run(() =>
    useAnswer(question, () => new Promise<string>((resolve) => waiting.push(resolve))),
  )!
  for (const days of ['yesterday', 'thisMonth']) {
    question.ask({ days })
    await flushPromises()
  }
  const [first, second, third] = waiting
  third('month')
  first('today')
  second('yesterday')
  await flushPromises()
  expect(answer.value).toBe('month')
  question.ask()
  await flushPromises()
  expect([answer.value, waiting.length]).toEqual(['month', 4])
  question.ask({ days: 'today' })
  await flushPromises()
  expect(answer.value).toBeUndefined()
  scope.stop()
})

test('if the first answer of a new day fails, yesterday’s figures aren’t shown as today’s', async () => {
  const ask = vi.fn(async () => ({ items: [12_000], totalCount: 1 }))
  const scope = effectScope()
  const [figures, rows] = scope.run(() => [
    useAnsweredQuestion({ days: 'today' }, ask),
    useRowsWithFallback(useQuestion({ days: 'today' }), ask),
  ])!
  await flushPromises()
  expect([figures.answer.value?.items, rows.items.value]).toEqual([[12_000], [12_000]])
  ask.mockRejectedValue(new Error('no network'))
  todayOnline.value = `the day after ${todayOnline.value}`
  await flushPromises()
  expect([figures.answer.value, rows.items.value]).toEqual([undefined, []])
  expect([figures.failed.value, rows.failed.value]).toEqual([new Error('no network'), new Error('no network')])
  expect(ask).toHaveBeenCalledTimes(4)
  scope.stop()
})

test('a question moves down and up its levels, and keeps the header’s period', () => {
  const { now, ask, down, up } = useQuestion({ days: 'today', areaId: 0 })
  down({ areaId: 11 })
  ask({ days: 'thisMonth' })
  expect(up('days')).toBe(true)
  expect(now.value).toEqual({ days: 'thisMonth', areaId: 0 })
  expect(up()).toBe(false)
})

test('a chart shows one day as a column with its figure, and two as a line', () => {
  const drawn = (days: string[]) => {
    const { series } = chartOf(days, [{ name: '销售', values: days.map(() => 4) }], { isCurved: true })
    const [{ type, label }] = series as { type: string; label?: { formatter: (point: { value: number }) => string } }[]
    return [type, label?.formatter({ value: 4 })]
  }
  expect([drawn(['1']), drawn(['1', '2'])]).toEqual([
    ['bar', '4'],
    ['line', undefined],
  ])
})

test('a chart shows the only month with data as a column, not as a dot on an empty grid', () => {
  const { series } = chartOf(['1', '2', '3'], [{ name: '销售', values: [null, 4, ''] }])
  expect(series).toMatchObject([{ type: 'bar' }])
})

test('chart rates have their own axis, and a ring names only its largest parts and none below 0', () => {
  const { yAxis, series } = chartOf(
    ['a'],
    [
      { name: '销售', values: ['12.5'] },
      { name: '同比', values: [-20], isRate: true },
    ],
  ) as { yAxis: unknown[]; series: object[] }
  expect(yAxis).toHaveLength(2)
  expect(series).toMatchObject([
    { data: [12.5], yAxisIndex: 0 },
    { data: [-20], yAxisIndex: 1 },
  ])
  const slices = [5, 4, 3, -9, 0.2, 0.1].map((value) => ({ name: String(value), value }))
  expect((ringOf(slices, { most: 3 }) as { series: { data: object[] }[] }).series[0].data).toEqual([
    ...slices.slice(0, 3),
    { name: '其他', value: 0.3 },
  ])
})

test.each([
  [7500, 10_000, 75],
  [1, 3, 33.33],
  [500, 0, 0],
])('%d of a target of %d is %d per cent', (amount, target, percent) => {
  expect(completion(amount, target)).toBe(percent)
})

test.each<[string, Parameters<typeof shopMonthAddress>[1]['days'], object]>([
  ['a week that ends in the next year', 'thisWeek', { year: 2026, month: 12 }],
  ['a month that is over', 'lastMonth', { year: 2026, month: 11 }],
  ['days across the turn of a year', [new Date(2025, 11, 20), new Date(2026, 0, 10)], { year: 2026, month: 1 }],
])('%s opens a month of the shop that has already begun', (_case, days, month) => {
  vi.setSystemTime(new Date(2026, 11, 30, 12))
  const address = shopMonthAddress({ shopId: 11, shopName: 'A' }, { days, ouIds: [3], ouName: 'B' })
  expect(JSON.parse(new URLSearchParams(address.split('?')[1]).get('data')!)).toMatchObject(month)
  vi.useRealTimers()
})
