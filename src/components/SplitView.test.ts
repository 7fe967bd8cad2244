import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { definePages, device, pages, registerPages, stored, usePage } from '@/platform'
import { openPage } from '#test/openPage'
import { storage } from '#test/storage'
import { navigateForPad } from './navigateForPad'
import SplitView from './SplitView.vue'

const selectResult = stored<{ data: unknown }>('selectResult', { in: 'session', until: 'signOut' })

const answers: unknown[] = []
const list = defineComponent(() => {
  const { onShow } = usePage()
  onShow(() => selectResult.take(({ data }) => answers.push(data)))
  return () => h(SplitView, { hint: '请选择单据' }, { default: () => '单据列表' })
})
const bill = defineComponent(() => {
  const { query, onLeave } = usePage()
  onLeave(() => !query.flag('unsaved'))
  return () => `单据 ${query.text('id')}`
})

let page: Awaited<ReturnType<typeof openPage>>
const side = (name: 'left' | 'right') => pages.root.top?.panes.get(name)?.pages.map((open) => open.address)
const go = async (...change: Parameters<typeof navigateForPad>) => {
  navigateForPad(...change)
  await new Promise((resolve) => setTimeout(resolve, 5))
}

beforeAll(() =>
  registerPages(
    definePages('split', {
      list: { load: async () => ({ default: list }) },
      bill: { load: async () => ({ default: bill }) },
    }),
  ),
)
beforeEach(() => void (device.isPad = true))
afterEach(() => page.close())

test('a detail opens beside the list, and "back" closes it', async () => {
  page = await openPage('split/list')
  expect(page.text()).toContain('请选择单据')
  await go('reset', { url: '/split/bill?id=1', control: 'right' })
  await go('to', { url: '/split/bill?id=2', control: 'right' })
  expect([side('right'), page.text()]).toEqual([
    ['split/bill?id=1', 'split/bill?id=2'],
    expect.stringContaining('单据 2'),
  ])
  await go('reset', { url: '/split/bill?id=3', control: 'right' })
  expect(side('right')).toEqual(['split/bill?id=3'])
  await go('back', { control: 'right' })
  expect(page.text()).toContain('请选择单据')
  expect(pages.root.pages).toHaveLength(1)
})

test('unsaved work isn’t replaced by another detail, nor closed with the list', async () => {
  page = await openPage('split/list')
  await pages.root.open('split/list')
  await go('reset', { url: 'split/bill?id=1&unsaved=1', control: 'right' })
  await go('reset', { url: 'split/bill?id=2', control: 'right' })
  await go('clear', { control: 'right' })
  await go('back', {})
  expect([side('right'), pages.root.pages.length]).toEqual([['split/bill?id=1&unsaved=1'], 2])
})

test('a page that covers the list returns an answer when it closes', async () => {
  page = await openPage('split/list')
  await go('to', { url: 'split/bill?id=1', control: 'left' })
  await go('to', { url: 'split/bill?id=2', control: 'left' })
  expect(side('left')).toEqual(['split/bill?id=2'])
  storage.set('selectResult', { key: 'outOu', data: 7 })
  expect(answers).toEqual([])
  await go('back', { control: 'left' })
  expect(answers).toEqual([7])
})

test.each([
  ['a phone', false, 'split/list'],
  ['a tablet whose page has no sides', true, 'split/bill?id=1'],
])('on %s every page opens on the page stack', async (_case, isPad, first) => {
  device.isPad = isPad
  page = await openPage(first)
  await go('to', { url: 'split/bill?id=2', control: 'right' })
  expect(pages.root.top?.address).toBe('split/bill?id=2')
  await go('clear', { control: 'right' })
  await go('back', { control: 'right' })
  expect(pages.root.pages.map((open) => open.address)).toEqual([first])
})

test('a reload restores both sides, and only the list in a window that is too narrow', async () => {
  page = await openPage('split/list')
  await go('to', { url: 'split/bill?id=1', control: 'right' })
  await go('to', { url: 'split/bill?id=2', control: 'left' })
  const saved = pages.root.pagesToSave()
  await pages.root.restore(saved)
  await vi.waitFor(() => expect([side('left'), side('right')]).toEqual([['split/bill?id=2'], ['split/bill?id=1']]))
  expect(pages.current()?.address).toBe('split/bill?id=2')
  device.isPad = false
  await pages.root.restore(saved)
  expect(pages.root.pagesToSave()).toEqual([{ address: 'split/list' }])
})
