import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { dateText } from '@/common'
import { definePages, registerPages } from '@/platform'
import { openPage } from '#test/openPage'
import { answersOf } from './answersOf'
import { trimmed } from './chosenIn'
import type { Filter, ListKind } from './kind'
import ListFrame from './ListFrame.vue'
import { narrowingsOf } from './narrowings'
import { useList } from './useList'

type Row = { id: number }
const rows = (from: number, count: number): Row[] => Array.from({ length: count }, (_, index) => ({ id: from + index }))

/** Reads all 25 rows of a service, as a list does. */
async function readAll(kind: Partial<ListKind<object, Row>>, answer: (body: { at: number; size: number }) => unknown) {
  const asked: number[] = []
  const ask = answersOf<object, Row>({
    query: () => ({}),
    pageFields: ['at', 'size'],
    ...kind,
    ask: async (body) => (asked.push((body as { at: number }).at), answer(body as never)),
  })
  const found: Row[] = []
  for (let total = 1; found.length < total;) {
    const page = await ask({}, { skip: found.length, take: 10, signal: new AbortController().signal })
    found.push(...page.items)
    total = page.items.length ? page.totalCount : found.length
  }
  expect(found.map(({ id }) => id)).toEqual(rows(0, 25).map(({ id }) => id))
  return asked
}
const part = (at: number, size: number) => rows(at, Math.max(0, Math.min(size, 25 - at)))

test('a list reads all rows, by position or by page, with or without a total from its service', async () => {
  expect(await readAll({}, ({ at, size }) => ({ items: part(at, size), totalCount: 25 }))).toEqual([0, 10, 20])
  expect(
    await readAll({ isNumbered: true }, ({ at, size }) => ({ items: part((at - 1) * size, size), totalCount: 25 })),
  ).toEqual([1, 2, 3])
  expect(await readAll({}, ({ at, size }) => ({ items: part(at, size), hasMore: at + size < 25 }))).toEqual([0, 10, 20])
  expect(await readAll({}, ({ at, size }) => ({ items: part(at, size) }))).toEqual([0, 10, 20])
})

test('with numbered pages, a row that was added meanwhile isn’t shown twice', async () => {
  const ask = answersOf<object, Row>({
    query: () => ({}),
    isNumbered: true,
    ask: async () => ({ items: rows(10, 10), totalCount: 30 }),
  })
  const { items } = await ask({}, { skip: 13, take: 10, signal: new AbortController().signal })
  expect(items).toEqual(rows(13, 7))
})

test('filters that hide rows are listed, and removing one resets it, or clears an initial one', () => {
  type Query = {
    from: Date | ''
    to: Date | ''
    status: number[]
    shopId: number[]
    shopName: string
    own: number[]
    ownName: string
  }
  const filters: Filter<Query>[] = [
    { kind: 'dates', label: ['day', '日期'], from: 'from', to: 'to' },
    {
      kind: 'choice',
      label: ['status', '状态'],
      field: 'status',
      options: [
        { value: 1, text: ['on', '启用'] },
        { value: 0, text: ['off', '停用'] },
      ],
    },
    {
      kind: 'pick',
      key: 'shop',
      label: ['shop', '店铺'],
      ids: 'shopId',
      names: 'shopName',
      required: true,
      request: () => undefined,
      take: () => ({}),
    },
    {
      kind: 'pick',
      key: 'own',
      label: ['stock', '仓库'],
      ids: 'own',
      names: 'ownName',
      request: () => undefined,
      take: () => ({}),
    },
  ]
  const initialQuery: Query = {
    from: new Date(Date.now() - 6.5 * 86_400_000),
    to: new Date(),
    status: [],
    shopId: [],
    shopName: '',
    own: [1],
    ownName: '本店仓',
  }
  let query: Query = { ...initialQuery, status: [0], shopId: [7], shopName: '人民路店' }
  const narrowings = () =>
    narrowingsOf({
      filters,
      query,
      initialQuery,
      ofTab: {},
      t: (_key, text, value) => text.replace('{0}', String(value)),
      isLocked: ({ key }) => key === 'own',
      fieldsOf: ({ key }) => (key === 'shop' ? ['shopId', 'shopName'] : ['own', 'ownName']),
      change: (fields) => void (query = { ...query, ...fields }),
    })
  expect(narrowings().map(({ text }) => text)).toEqual(['日期 近7天', '停用', '人民路店'])
  // Without a shop nothing can be requested, so the filter for the shop doesn't count as hiding rows.
  expect(narrowings().map(({ isNeeded }) => !!isNeeded)).toEqual([false, false, true])
  for (const { remove } of narrowings()) remove()
  expect(query).toEqual({ ...initialQuery, from: '', to: '' })
  expect(narrowings()).toEqual([])
})

test('a period that the list doesn’t allow is refused with a message, and nothing is requested', async () => {
  const kind: ListKind<{ from: number; to: number }, Row> = {
    service: 'basicPort',
    url: 'Test/GetPage',
    query: () => ({ from: 0, to: 0 }),
    period: {
      offers: ['today', 'thisYear'],
      first: 'today',
      fields: ([from, to]) => ({ from: from.getTime(), to: to.getTime() }),
    },
    check: ({ from, to }) => (to - from > 31 * 86_400_000 ? '最多查询31天' : undefined),
  }
  const setup = () => {
    const list = useList(kind)
    return () => h(ListFrame as never, { list, title: '单据' }, { card: () => '' })
  }
  registerPages(definePages('test', { list: { load: async () => ({ default: { setup } }) } }))
  const page = await openPage('test/list', { replies: { 'Test/GetPage': { items: [], totalCount: 0 } } })
  await vi.waitFor(() => expect(page.sent('Test/GetPage')).toHaveLength(1))
  await page.tap('今年')
  expect(page.text()).toContain('最多查询31天')
  expect(page.sent('Test/GetPage')).toHaveLength(1)
  page.close()
})

test('an empty list offers older days before it clears a search, and clearing a filter keeps the days', async () => {
  vi.setSystemTime('2027-01-20T04:00:00Z')
  const kind: ListKind<{ from: string; to: string; code: string; note: string }, Row> = {
    service: 'basicPort',
    url: 'Test/GetPage',
    query: () => ({ from: '', to: '', code: '', note: '' }),
    period: {
      offers: ['today', 'thisMonth', 'lastMonth'],
      first: 'today',
      custom: true,
      fields: ([from, to]) => ({ from: dateText(from, 'm-d'), to: dateText(to, 'm-d') }),
    },
    search: [{ field: 'code', text: ['code', '单号'] }],
    filters: [{ kind: 'text', label: ['remark', '备注'], field: 'note' }],
  }
  const setup = () => {
    const list = useList(kind)
    return () => h(ListFrame as never, { list, title: '单据' }, { card: () => '' })
  }
  registerPages(definePages('test', { search: { load: async () => ({ default: { setup } }) } }))
  const page = await openPage('test/search', { replies: { 'Test/GetPage': { items: [], totalCount: 0 } } })
  await page.tap('筛选')
  await page.type('备注', '急')
  await page.tap('确定', '清除筛选')
  expect(page.sent('Test/GetPage').at(-1)).toMatchObject({ from: '01-20', note: '' })
  await page.type('单号', 'PO7')
  await page.tap('搜索', '查看更早')
  await vi.waitFor(() =>
    expect(page.sent('Test/GetPage').at(-1)).toMatchObject({ from: '12-01', to: '01-20', code: 'PO7' }),
  )
  await page.tap('清除筛选')
  await vi.waitFor(() => expect(page.sent('Test/GetPage').at(-1)).toMatchObject({ from: '12-01', code: '' }))
  page.close()
  vi.useRealTimers()
})

test('an empty list offers bills in every state after a search, or if its tab begins with drafts', async () => {
  type Query = { state: number | ''; part: number | ''; from: Date | ''; to: Date | ''; code: string }
  const [draft, all] = [
    ['soditNot', '未送审'],
    ['all', '全部'],
  ] as [string, string][]
  const kind: ListKind<Query, Row> = {
    service: 'basicPort',
    url: 'Test/GetPage',
    query: () => ({ state: '', part: '', from: new Date(Date.now() - 6.5 * 86_400_000), to: new Date(), code: '' }),
    tabs: [
      { text: ['open', '未调出'], fields: { state: 1 }, parts: [{ text: draft, fields: { part: 0 } }] },
      {
        text: ['gone', '已调出'],
        fields: { state: 3 },
        parts: [
          { text: ['any', '不限'], fields: {} },
          { text: draft, fields: { part: 0 } },
        ],
      },
      { text: all, fields: { state: '', part: '' } },
    ],
    search: [{ field: 'code', text: ['code', '单号'] }],
    filters: [{ kind: 'dates', label: ['day', '日期'], from: 'from', to: 'to' }],
    add: { ways: () => [] },
  }
  const setup = () => {
    const list = useList(kind)
    return () => h(ListFrame as never, { list, title: '单据' }, { card: () => '' })
  }
  registerPages(definePages('test', { states: { load: async () => ({ default: { setup } }) } }))
  const page = await openPage('test/states', { replies: { 'Test/GetPage': { items: [], totalCount: 0 } } })
  const asked = () => page.sent('Test/GetPage').at(-1)
  // A user who has chosen the drafts looks for one of them, and not for a sent record.
  await page.tap('已调出', '未送审')
  expect(page.text()).toContain('查看更早')
  await page.tap('未调出', '查看全部')
  expect(asked()).toMatchObject({ state: '', part: '', from: '' })
  // Without a search, the list doesn't offer the other states, because the user can see them on their tabs.
  await page.tap('已调出')
  expect(page.text()).not.toContain('查看全部')
  await page.type('单号', 'DB7')
  await page.tap('搜索', '查看全部')
  expect(asked()).toMatchObject({ state: '', from: '', code: 'DB7' })
  await page.tap('清除筛选')
  expect(asked()).toMatchObject({ code: '' })
  page.close()
})

test('blanks around a typed filter are removed, and those in the name of a chosen record stay', () => {
  const filters: Filter<{ code: string; shop: string }>[] = [{ kind: 'text', label: ['code', '单号'], field: 'code' }]
  expect(trimmed({ code: ' PO7 ', shop: '西溪店 ' }, filters)).toEqual({ code: 'PO7', shop: '西溪店 ' })
})
