import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chooseDate, mayTick, missingField, timesOfNow, withScope } from './headerRules'
import { newHeader } from './order'

const header = { ...newHeader(), invTime: new Date(2026, 4, 10, 21, 30).toISOString(), firstCountDate: 'before' }
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 12, 9) }))
afterEach(() => void vi.useRealTimers())

const onPage = { daysAhead: 0, emptiesRefused: true } as const
const onOrder = { daysAhead: 1, emptiesRefused: false } as const

test.each([
  ['the day of the books', 10, 'taken', 'taken'],
  ['the day before', 9, 'refused, emptied', 'refused, kept'],
  ['tomorrow', 13, 'refused, emptied', 'taken'],
  ['the day after tomorrow', 14, 'refused, emptied', 'refused, kept'],
])('a first count on %s is accepted or refused by the rules of its page', (_case, day, page, order) => {
  const outcome = (rule: typeof onPage | typeof onOrder) => {
    const { changes, refusal } = chooseDate(header, 'firstCountDate', new Date(2026, 4, day, 15), rule)
    if (!refusal) return changes.firstCountDate === new Date(2026, 4, day).toISOString() && 'taken'
    return changes.firstCountDate === '' ? 'refused, emptied' : 'refused, kept'
  }
  expect([outcome(onPage), outcome(onOrder)]).toEqual([page, order])
})

test('a new time for the books clears the day of the first count', () => {
  const chosen = new Date(2026, 4, 11, 8, 15, 30)
  expect(chooseDate(header, 'invTime', chosen, onOrder).changes).toEqual({
    invTime: chosen.toISOString(),
    firstCountDate: '',
  })
})

test.each([
  ['the day before', 11, 23, false, true],
  ['the day before, in zones', 11, 23, true, true],
  ['three hours ago', 12, 6, false, true],
  ['three hours ago, in zones', 12, 6, true, false],
  ['an hour ago', 12, 8, false, false],
])(
  'a restarted count takes the current books if the first one began long ago: %s',
  (_when, day, hour, zoning, isRenewed) => {
    const times = timesOfNow({ ...header, zoning, invTime: new Date(2026, 4, day, hour).toISOString() })
    expect(times?.invTime).toBe(isRenewed ? new Date().toISOString() : undefined)
  },
)

test('the header of a count asks for its missing fields one after the other', () => {
  const order = { ...newHeader(), ouId: 0 as number | '' }
  const asked: unknown[] = []
  const answers = [
    { ouId: 3 },
    { stockId: 21 },
    { firstCounter: '李敏' },
    { firstCountDate: 'today' },
    withScope('2', '商品条件'),
    { productFilterJson: '[]' },
  ]
  for (const answer of answers) {
    asked.push(missingField(order)?.[1])
    Object.assign(order, answer)
  }
  expect(asked).toEqual([
    '请选择业务组织!',
    '请选择仓库!',
    '请选择初盘人!',
    '请选择初盘时间!',
    '请选择盘点范围!',
    '请选择商品条件!',
  ])
  expect(missingField(order)).toBeUndefined()
})

test('the goods conditions of a count are cleared when its scope changes', () => {
  const order = {
    ...header,
    ...withScope('2', '商品条件'),
    productFilterJson: '[1]',
    productFilterDescription: '品牌{云上};',
  }
  expect({ ...order, ...withScope('2', '商品条件') }).toEqual(order)
  expect({ ...order, ...withScope('1', '全部商品') }).toMatchObject({
    scopeId: '1',
    productFilterJson: '',
    productFilterDescription: '',
  })
})

test('at least one stock range stays ticked in a count', () => {
  const ranges = { ...header, countZeroEnabled: false, countNegativeEnabled: false }
  expect([
    mayTick(ranges, 'countPositiveEnabled', false),
    mayTick(header, 'countPositiveEnabled', false),
    mayTick(ranges, 'zoning', false),
  ]).toEqual([false, true, true])
  expect([withScope(3, ''), withScope(1, '')]).toMatchObject([
    { countPositiveEnabled: false },
    { countPositiveEnabled: true },
  ])
})
