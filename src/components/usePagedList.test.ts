import { effectScope, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { ServerError } from '@/api'
import { usePagedList } from './usePagedList'

const rows = Array.from({ length: 5 }, (_, index) => index)
const inScope = <T>(make: () => T) => effectScope().run(make)!
const pageOf = async ({ skip, take }: { skip: number; take: number }) => ({
  items: rows.slice(skip, skip + take),
  totalCount: 5,
})

test('pages are appended until all rows are there; a refresh loads all shown rows again', async () => {
  const fetch = vi.fn(pageOf)
  const list = inScope(() => usePagedList({ fetch, pageSize: 2 }))
  await list.refresh()
  await Promise.all([list.loadMore(), list.loadMore()])
  expect(list.items.value).toEqual([0, 1, 2, 3])
  await list.refresh()
  await list.loadMore()
  await list.loadMore()
  expect(list.items.value).toEqual(rows)
  expect(fetch.mock.calls.map(([{ skip, take }]) => [skip, take])).toEqual([
    [0, 2],
    [2, 2],
    [0, 4],
    [4, 2],
  ])
})

test('a new query ends the old one, whichever answers last', async () => {
  const answers: ((page: { items: string[]; totalCount: number; totals: number }) => void)[] = []
  const signals: AbortSignal[] = []
  const list = inScope(() =>
    usePagedList<string>({
      fetch: ({ signal }) => (signals.push(signal), new Promise((resolve) => answers.push(resolve))),
    }),
  )
  const first = list.refresh()
  const second = list.refresh()
  answers[1]({ items: ['new'], totalCount: 1, totals: 10 })
  answers[0]({ items: ['old'], totalCount: 1, totals: 90 })
  await Promise.all([first, second])
  expect([list.items.value, list.totals.value]).toEqual([['new'], 10])
  expect(signals[0].aborted).toBe(true)
})

test('a changed query reloads the list by itself, once, and never shows the rows of the old one', async () => {
  const status = ref('draft')
  const fetch = vi.fn(async ({ query }: { query: { status: string } }) => {
    if (query.status === 'sent') throw new ServerError('忙')
    return { items: [query.status], totalCount: 1, totals: 7 }
  })
  const list = inScope(() => usePagedList({ query: () => ({ status: status.value }), fetch }))
  status.value = 'audited' // before the page asks, nothing is loaded
  await nextTick()
  expect(fetch).not.toHaveBeenCalled()
  await list.refresh()
  expect(list.items.value).toEqual(['audited'])

  status.value = 'sent'
  const asked = list.refresh() // as a search bar's handler may do as well
  expect(list.items.value).toEqual([])
  await asked
  expect([fetch.mock.calls.length, list.isEmpty.value, !!list.failed.value]).toEqual([2, false, true])
  expect(list.totals.value).toBeUndefined()
})

test('a list keeps its rows after a failed page, and can load that page again', async () => {
  const fetch = vi.fn(pageOf)
  const list = inScope(() => usePagedList<number>({ fetch, pageSize: 3 }))
  await list.refresh()
  fetch.mockRejectedValueOnce(new ServerError('忙'))
  await list.loadMore()
  expect([list.items.value.length, list.hasMore.value, list.isEmpty.value]).toEqual([3, true, false])
  await list.retry()
  expect(list.items.value).toEqual(rows)
})

test('no row is doubled or missing when rows change while the user scrolls', async () => {
  let orders = Array.from({ length: 12 }, (_, index) => ({ id: index, note: '' }))
  const fetch = async ({ skip, take }: { skip: number; take: number }) => ({
    items: orders.slice(skip, skip + take),
    totalCount: orders.length,
  })
  const list = inScope(() => usePagedList({ fetch, pageSize: 4, keyOf: ({ id }) => id }))
  const shown = () => list.items.value.map(({ id }) => id)
  await list.refresh()
  orders = [{ id: 101, note: '' }, { id: 100, note: '' }, ...orders]
  orders[5] = { id: 3, note: 'packed' }
  await list.loadMore()
  expect(shown()).toEqual([0, 1, 2, 3, 4, 5])
  // The next row has moved up into the part that was already loaded.
  orders = orders.filter(({ id }) => ![101, 100, 0, 1, 4, 11].includes(id))
  while (list.hasMore.value) await list.loadMore()
  expect(shown()).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
})

test.each([
  [
    'of one number that say different things',
    [
      { id: 7, shop: 'a' },
      { id: 7, shop: 'b' },
      { id: 8, shop: 'b' },
    ],
  ],
  ['without a number that say the same', [{ clerk: '王芳' }, { clerk: '李敏' }, { clerk: '王芳' }]],
])('a list keeps all rows %s', async (_what, rows: object[]) => {
  const fetch = async ({ skip }: { skip: number }) => ({ items: rows.slice(skip, skip + 1), totalCount: 3 })
  const list = inScope(() => usePagedList({ fetch, pageSize: 1 }))
  await list.refresh()
  while (list.hasMore.value) await list.loadMore()
  expect(list.items.value).toEqual(rows)
})

test('rows without an id are all loaded again when others were added or removed meanwhile', async () => {
  let clerks = ['a', 'b', 'a', 'c', 'd', 'a', 'e'].map((clerk) => ({ clerk }))
  const fetch = async ({ skip, take }: { skip: number; take: number }) => ({
    items: clerks.slice(skip, skip + take),
    totalCount: clerks.length,
  })
  const list = inScope(() => usePagedList({ fetch, pageSize: 2 }))
  await list.refresh()
  clerks = [{ clerk: 'new' }, ...clerks]
  await list.loadMore()
  expect(list.items.value).toEqual(clerks.slice(0, 4))
  clerks = clerks.slice(0, 3)
  await list.loadMore()
  expect([list.items.value, list.hasMore.value]).toEqual([clerks, false])
})

test('a list works with a service that counts no rows, omits an empty page or answers an array', async () => {
  const whole = Array.from({ length: 4 }, (_, index) => ({ name: index }))
  const cases = [
    // What the service answers, and which rows the list has in the end.
    [({ skip, take }: { skip: number; take: number }) => ({ items: rows.slice(skip, skip + take) }), rows],
    [({ skip }: { skip: number }) => (skip < 4 ? { items: rows.slice(skip, skip + 2) } : undefined), rows.slice(0, 4)],
    [
      ({ skip, take }: { skip: number; take: number }) => ({ items: rows.slice(skip, skip + take), totalCount: 0 }),
      rows,
    ],
    [
      ({ skip, take }: { skip: number; take: number }) => ({ items: rows.slice(skip, skip + take), totalCount: '5' }),
      rows,
    ],
    [() => ({ totalCount: 0 }), []],
    [() => null, []],
    [() => rows, rows],
    // The service doesn't page, and its rows happen to fill a page.
    [() => whole.slice(0, 2), whole.slice(0, 2)],
  ] as const
  for (const [answer, expected] of cases) {
    const list = inScope(() => usePagedList<unknown>({ fetch: async (page) => answer(page) as unknown[], pageSize: 2 }))
    await list.refresh()
    for (let page = 0; page < 5; page++) await list.loadMore()
    expect([list.items.value, list.hasMore.value, list.total.value]).toEqual([expected, false, expected.length])
  }
})

test("loading all rows of an uncounted list asks for 9999 rows, because infinity can't be sent", async () => {
  const fetch = vi.fn(async ({ skip, take }: { skip: number; take: number }) => rows.slice(skip, skip + take))
  const list = inScope(() => usePagedList<number>({ fetch, pageSize: 2 }))
  await list.refresh()
  await list.loadAll()
  expect([list.items.value, list.hasMore.value, fetch.mock.lastCall![0].take]).toEqual([rows, false, 9999])
})
