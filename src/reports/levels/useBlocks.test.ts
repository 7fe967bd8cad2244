import { flushPromises } from '@vue/test-utils'
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useBlocks, type BlocksOf } from './useBlocks'
import { useQuestion } from '../question/useQuestion'

interface Row {
  name?: string
  qty: number
}
const shop = (id: number, qty: number) => ({ id, rows: [{ name: 'a', qty }, { qty }] as Row[] })
const pages = [Array.from({ length: 10 }, (_, index) => shop(index + 1, index)), [shop(11, 50)]]

function blocksOf(more: Partial<BlocksOf<{ days: string }, ReturnType<typeof shop>, Row>> = {}) {
  const question = useQuestion({ days: 'today' })
  const blocks = effectScope().run(() =>
    useBlocks(question, {
      idOf: ({ id }) => id,
      heads: async (_question, { skip }) => ({ items: pages[skip ? 1 : 0], totalCount: 11 }),
      sizeOf: ({ rows }) => rows.at(-1)!.qty,
      rowsOf: ({ rows }) => rows,
      rows: async () => [],
      isSum: ({ name }) => !name,
      keyOf: ({ name }) => name,
      ...more,
    }),
  )!
  const open = () => blocks.list.items.value.filter((head) => blocks.of(head).isOpen).map(({ id }) => id)
  return { question, blocks, open, ids: () => blocks.list.items.value.map(({ id }) => id) }
}

test('the biggest shop comes first and stays open until scrolling to the end loads the next page', async () => {
  const { blocks, open, ids } = blocksOf()
  await flushPromises()
  expect([ids()[0], open()]).toEqual([10, [10]])
  const scrollTo = (scrollTop: number) =>
    blocks.scrolled({ target: { scrollTop, clientHeight: 700, scrollHeight: 1400 } } as never)
  scrollTo(400)
  await blocks.list.loadMore()
  expect([ids().length, open()]).toEqual([10, [10]])
  scrollTo(700)
  await flushPromises()
  expect([ids().slice(0, 2), open()]).toEqual([[11, 10], []])
})

test('each next page of a shop begins ten rows later, even if the total is one of the ten', async () => {
  const rows = vi.fn<BlocksOf<{ days: string }, ReturnType<typeof shop>, Row>['rows']>(
    async (_question, _head, { skip }) => [
      ...Array.from({ length: 9 }, (_, index) => ({ name: `g${skip + index}`, qty: 1 })),
      { qty: 9 },
    ],
  )
  const { blocks } = blocksOf({ rowsOf: undefined, rows })
  await flushPromises()
  for (let page = 0; page < 10; page++) await blocks.more(blocks.list.items.value[0])
  expect(rows.mock.calls.map(([, , { skip }]) => skip)).toEqual([0, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100])
})

test('more rows of a shop update its total, and late rows of an earlier question are dropped', async () => {
  const ten = Array.from({ length: 10 }, (_, index): Row => ({ name: `g${index}`, qty: 1 }))
  const late: ((rows: Row[]) => void)[] = []
  const rows = vi
    .fn<BlocksOf<{ days: string }, ReturnType<typeof shop>, Row>['rows']>()
    // The total counts as one of the ten rows of a page.
    .mockResolvedValueOnce([...ten.slice(0, 9), { qty: 10 }])
    .mockResolvedValueOnce([{ name: 'g9', qty: 5 }, { name: 'g10', qty: 1 }, { qty: 15 }])
    .mockImplementation(() => new Promise((answer) => late.push(answer)))
  const { question, blocks } = blocksOf({ rowsOf: undefined, rows })
  await flushPromises()
  const [first] = blocks.list.items.value
  expect(blocks.of(first)).toMatchObject({ isOpen: true, hasMore: true, sum: { qty: 10 } })
  await blocks.more(first)
  expect(rows.mock.lastCall![2]).toMatchObject({ skip: 10, take: 10 })
  expect(blocks.of(first)).toMatchObject({ hasMore: false, sum: { qty: 15 } })
  expect(
    blocks
      .of(first)
      .rows.map(({ name, qty }) => `${name}:${qty}`)
      .slice(8),
  ).toEqual(['g8:1', 'g9:5', 'g10:1'])
  blocks.toggle(first, true)
  question.ask({ days: 'yesterday' })
  await flushPromises()
  late[0]([{ name: 'old', qty: 1 }])
  await flushPromises()
  expect(blocks.of(first).rows).toEqual([])
})
