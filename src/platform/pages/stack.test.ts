import { flushPromises, mount } from '@vue/test-utils'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openDialogs } from '../feedback/dialogs'
import { hideToast, shownToast } from '../feedback/toast'
import PageStackView from '../PageStackView.vue'
import { pages } from './pages'
import { definePages, registerLater, registerPages } from './registry'
import { storage } from '#test/storage'

const page = (more = {}) => ({ load: async () => ({ default: {} }), ...more })
const routes = () => pages.root.pages.map((open) => open.address)

beforeAll(() =>
  registerPages(
    definePages('test', {
      list: page({ tab: { index: 1, text: '列表', icon: 'home' } }),
      me: page({ tab: { index: 2, text: '我的', icon: 'person' } }),
      bill: page(),
      slow: { load: () => new Promise((resolve) => setTimeout(() => resolve({ default: {} }), 20)) },
      slower: { load: () => new Promise((resolve) => setTimeout(() => resolve({ default: {} }), 20)) },
      broken: { load: () => Promise.reject(new Error('offline')) },
    }),
  ),
)
beforeEach(() => pages.root.relaunch('test/list'))

test('pages open above each other and close one by one, except the first one', async () => {
  await pages.root.open('/test/bill?id=1')
  await pages.root.open('/test/bill?id=2')
  await pages.root.back()
  expect(routes()).toEqual(['test/list', 'test/bill?id=1'])
  await pages.root.back(9)
  expect(routes()).toEqual(['test/list'])
})

test('a page that refuses to be left stays, and so does what lies below', async () => {
  await pages.root.open('test/bill')
  const unsaved = pages.root.top!
  unsaved.leaveGuards.add(async () => false)
  await pages.root.open('test/bill?id=2')
  expect(await pages.root.back(2)).toBe(false)
  expect(pages.root.top).toBe(unsaved)
})

test('tapping twice while a page loads opens it once', async () => {
  await Promise.all([pages.root.open('test/slow'), pages.root.open('test/slow')])
  expect(routes()).toEqual(['test/list', 'test/slow'])
})

test.each([
  ['back', () => pages.root.back(), ['test/list']],
  ['another tab', () => pages.root.switchTab('test/me'), ['test/me']],
])('a page that is still loading doesn’t open after %s', async (_case, leave, left) => {
  await pages.root.switchTab('test/me')
  await pages.root.switchTab('test/list')
  await pages.root.open('test/bill')
  const opening = pages.root.open('test/slower')
  await leave()
  expect(await opening).toBe(false)
  expect(routes()).toEqual(left)
})

test('an unknown page and one that cannot be loaded leave the screen as it was', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  expect(await pages.root.open('test/nowhere')).toBe(false)
  expect(await pages.root.open('test/broken')).toBe(false)
  expect(routes()).toEqual(['test/list'])
})

test("opening a page that isn't registered yet loads the other pages first, again after a failure", async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const late = definePages('late', { page: page(), me: page({ tab: { index: 3 } }) })
  const bring = vi.fn().mockRejectedValue(new Error('offline'))
  registerLater(bring)
  expect(await pages.root.open('test/bill')).toBe(true)
  expect(bring).not.toHaveBeenCalled()
  expect(await pages.root.open('late/page')).toBe(false)
  bring.mockImplementation(async () => registerPages(late))
  await Promise.all([pages.root.open('late/page'), pages.root.open('late/page')])
  expect(routes()).toEqual(['test/list', 'test/bill', 'late/page'])
  await pages.root.open('late/me')
  expect(routes()).toEqual(['late/me'])
})

test('tab pages are kept as they were left', async () => {
  const list = pages.root.top
  await pages.root.switchTab('test/me')
  await pages.root.open('test/bill')
  await pages.root.open('test/list')
  expect(pages.root.top).toBe(list)
  expect(pages.root.parked.map((parked) => parked.route)).toEqual(['test/me'])
})

test('a reload restores every page, with the panes of a split view', async () => {
  await pages.root.open('test/bill?id=1')
  const right = pages.pane(pages.root.top!, 'right')
  await right.open('test/bill?id=2')
  const saved = pages.root.pagesToSave()
  await pages.root.restore(saved)
  expect(routes()).toEqual(['test/list', 'test/bill?id=1'])
  expect(pages.root.top).not.toBe(right.host)
  const restored = pages.pane(pages.root.top!, 'right')
  await vi.waitFor(() => expect(restored.top?.address).toBe('test/bill?id=2'))
})

test('a reload renders the pages from bottom to top, in whichever order their code arrives', async () => {
  const drawn: string[] = []
  const later = (name: string, wait: number) => ({
    load: async () => {
      await new Promise((resolve) => setTimeout(resolve, wait))
      return { default: { setup: () => (drawn.push(name), () => null) } }
    },
  })
  registerPages(definePages('row', { job: later('job', 20), scan: later('scan', 10), goods: later('goods', 0) }))
  await pages.root.restore(['row/job', 'row/scan', 'row/goods'].map((address) => ({ address })))
  mount(PageStackView, { props: { stack: pages.root } }).unmount()
  expect(drawn).toEqual(['job', 'scan', 'goods'])
})

test.each([
  ['navigate', 'an address that was typed opens above the first page', ['test/list', 'test/bill?id=7']],
  ['reload', 'a reload finds the pages, though the address had not followed them yet', ['test/list', 'test/bill?id=1']],
])('after a "%s" the app opens the right pages: %s', async (type, _what, open) => {
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([{ type } as PerformanceNavigationTiming])
  storage.set(
    'pageStack',
    ['test/list', 'test/bill?id=1'].map((address) => ({ address })),
  )
  location.hash = '#/test/bill?id=7'
  await pages.start('test/list')
  expect(routes()).toEqual(open)
})

test.each([
  ['the server has a newer version', () => new Response('<script src="/assets/index-2.js">'), ['应用已更新']],
  ['the server has the same one', () => new Response('<script src="/assets/index-1.js">'), []],
  ['there is no network', () => Promise.reject(new TypeError()), []],
])(
  'when a part of a page is missing, a reload is offered only for a newer version: %s',
  async (_what, answer, questions) => {
    document.head.innerHTML = '<script type="module" src="/assets/index-1.js"></script>'
    hideToast()
    const ask = vi.fn(async () => answer())
    vi.stubGlobal('fetch', ask)
    await pages.start('test/list')
    window.dispatchEvent(new Event('vite:preloadError'))
    await vi.waitFor(() => expect(ask).toHaveBeenCalled())
    await flushPromises()
    expect(openDialogs.map(({ title }) => title)).toEqual(questions)
    expect(shownToast.now).toBeUndefined()
    openDialogs[0]?.answer()
    document.head.innerHTML = ''
    vi.unstubAllGlobals()
  },
)
