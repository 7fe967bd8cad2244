import { expect, test } from 'vitest'
import { allRows, rowWith, withLists, type PageAnswer } from './answer'

const shops = [{ code: 'S10' }, { code: 's1 ' }, { code: 'S100' }]
test.each([
  ['the equal one, however it is written', shops, 'S1', shops[1]],
  ['none, where only others are found', shops, 'S', undefined],
  ['the first, where rows don’t say which they are', [{ name: '一店' }, { name: '二店' }], 'S1', { name: '一店' }],
  ['none, where nothing is found', null, 'S1', undefined],
])('the row found for a code is %s', (_case, items, code, expected) => {
  expect(rowWith<{ code?: string; name?: string }>({ items }, 'code', code)).toEqual(expected)
})

test('allRows loads every row, even uncounted or in short pages, and stops when a page repeats', async () => {
  const rows = Array.from({ length: 25 }, (_, id) => ({ id }))
  const from = (skip: number, count: number) => rows.slice(skip, skip + count)
  const all = async (answer: (skip: number) => PageAnswer<{ id: number }>) => {
    const asked: number[] = []
    const { items } = await allRows(10, async ({ SkipCount }) => (asked.push(SkipCount), answer(SkipCount)))
    return [items.length, asked]
  }
  expect(await all((skip) => ({ items: from(skip, 10), totalCount: 25 }))).toEqual([25, [0, 10, 20]])
  expect(await all((skip) => from(skip, 10))).toEqual([25, [0, 10, 20]])
  expect(await all((skip) => ({ items: from(skip, 8), totalCount: 25 }))).toEqual([25, [0, 8, 16, 24]])
  expect(await all(() => ({ items: from(0, 10), totalCount: 25 }))).toEqual([10, [0, 10]])
  expect(await all(() => null)).toEqual([0, [0]])
})

test('an answer of null is read as an empty list, but is an error where a record is expected', () => {
  expect(withLists<{ items: object[] }, 'items'>(null, 'items')).toEqual({ items: [] })
  expect(() => withLists<{ payments: object[] }, 'payments'>(null, 'payments')).toThrow('记录不存在或已被删除')
})
