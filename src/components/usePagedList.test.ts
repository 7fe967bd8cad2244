import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { ServerError } from '@/api'
import { usePagedList } from './usePagedList'

const rows = Array.from({ length: 5 }, (_, index) => index)
const inScope = <T>(make: () => T) => effectScope().run(make)!

test('pages are appended until all rows are there', async () => {
  const fetch = vi.fn(async ({ skip, take }) => ({ items: rows.slice(skip, skip + take), totalCount: 5 }))
  const list = inScope(() => usePagedList({ fetch, pageSize: 3 }))
  await list.refresh()
  await Promise.all([list.loadMore(), list.loadMore()])
  await list.loadMore()
  expect(list.items.value).toEqual(rows)
  expect(fetch).toHaveBeenCalledTimes(2)
})

test('a new query ends the old one, whichever answers last', async () => {
  const answers: ((page: { items: string[]; totalCount: number }) => void)[] = []
  const signals: AbortSignal[] = []
  const list = inScope(() =>
    usePagedList<string>({ fetch: ({ signal }) => (signals.push(signal), new Promise((resolve) => answers.push(resolve))) }),
  )
  const first = list.refresh()
  const second = list.refresh()
  answers[1]({ items: ['new'], totalCount: 1 })
  answers[0]({ items: ['old'], totalCount: 1 })
  await Promise.all([first, second])
  expect(list.items.value).toEqual(['new'])
  expect(signals[0].aborted).toBe(true)
})

test('a failed page keeps the rows and can be asked for again', async () => {
  const fetch = vi.fn().mockResolvedValueOnce({ items: rows.slice(0, 3), totalCount: 5 }).mockRejectedValueOnce(new ServerError('忙'))
  const list = inScope(() => usePagedList<number>({ fetch, pageSize: 3 }))
  await list.refresh()
  await list.loadMore()
  expect([list.items.value.length, list.hasMore.value, list.isEmpty.value]).toEqual([3, true, false])
})
