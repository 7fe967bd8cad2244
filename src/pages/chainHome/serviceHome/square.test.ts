import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { pages, registerPages } from '@/platform'
import { noConnection, openPage, plain, refused, type Replies } from '#test/openPage'
import './SquarePage.vue'

const load = async () => ({ default: { render: () => null } })
beforeAll(() => registerPages([{ route: 'pages/squareTest/known', style: {}, load, moduleCode: 'known' }]))

const menu = (id: number, name: string, moduleCode: string, more = {}) => ({
  id,
  name,
  moduleCode,
  status: true,
  menuJson: { moduleCode, moduleName: `${name}模块`, ...more },
})
const web = { finerptUrl: 'https://c.test/#/sales' }
const many = Array.from({ length: 8 }, (_menu, index) => menu(20 + index, `菜单${index}`, `m${index}`))
const categories = [
  {
    id: 1,
    name: '门店',
    status: true,
    menus: [
      menu(1, '盘点', 'known'),
      menu(2, '看板', 'board', web),
      menu(3, '日报', 'daily', { ...web, isFinerpt: 3 }),
      menu(4, '巡检', 'appWdz', web),
      menu(5, '没有页面', 'nowhere'),
    ],
  },
  {
    id: 2,
    name: '更多',
    status: true,
    menus: [
      menu(6, '不允许', 'forbidden'),
      { ...menu(7, '停用', 'known'), status: false },
      menu(8, '导购', 'guider_quick', { url: 'guider_quick' }),
      ...many,
    ],
  },
  { id: 3, name: '停用的分类', status: false, menus: [menu(9, '隐藏', 'known')] },
  { id: 4, name: '空分类', status: true, menus: [menu(10, '不允许', 'forbidden')] },
]
const leaf = (moduleCode: string, systemId = 22) => ({ moduleCode, systemId, childNodes: [] })
const tree = [
  {
    moduleCode: 'root',
    systemId: 22,
    childNodes: ['known', 'board', 'daily', 'appWdz', 'nowhere', ...many.map(({ moduleCode }) => moduleCode)].map(
      (code) => leaf(code),
    ),
  },
  leaf('forbidden', 20),
]
const change = 'HomeManagement/FavoritesModule'
const replies = (more: Replies = {}): Replies => ({
  'category/list': plain({ code: 200, data: categories }),
  'ModuleManagement/GetModulesTree': plain(tree),
  'HomeManagement/GetCommonFunctions': { basHomePluginDtos: [{ pluginCode: 'gone' }, { pluginCode: 'known' }] },
  [change]: null,
  ...more,
})
let page: Awaited<ReturnType<typeof openPage>>
const open = async (more?: Replies) => {
  page = await openPage('pages/kivoHome/pages/serviceHome/index', { replies: replies(more) })
  await page.settle()
}
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())
const favourites = () =>
  [...document.querySelectorAll('.favourite')].map((tile) => tile.textContent!.slice(1).replace('−', ''))

test('a user sees the menus that their modules allow, and favourites that can still be opened', async () => {
  await open()
  expect(page.text()).toMatch(/门店.*盘点.*没有页面.*更多.*导购.*菜单7.*功能/)
  expect(page.text()).not.toMatch(/不允许|停用|隐藏|空分类/)
  expect(favourites()).toEqual(['盘点'])
  expect(page.requests.find(({ name }) => name === 'category/list')!.url.pathname).toBe(
    '/prod/extend/owner/api/services/app/home/menu/category/list',
  )
})

beforeEach(() => void (settings.trustedHosts = ['https://c.test']))
test.each([
  ['盘点', 'pages/squareTest/known'],
  ['看板', 'pages/h5Entry/h5Entry?src=https://c.test/#/sales'],
  [
    '日报',
    'pages/webviewContainer/webviewContainer?link=https://c.test/#/sales&userId=101&groupId=1&platformType=1&ouId=3',
  ],
  ['巡检', 'pages/webviewContainerWdz/webviewContainerWdz?link=https://c.test/#/sales'],
  ['导购', 'pages/guider/login/login'],
])('"%s" opens %s', async (name, address) => {
  await open({ 'HomeManagement/GetCommonFunctions': null })
  const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
  await page.tap(name)
  expect(opened.mock.lastCall![0]).toBe(`/${address}`)
  opened.mockRestore()
})

test('a menu without a page shows a message when it is tapped', async () => {
  await open({ 'HomeManagement/GetCommonFunctions': { basHomePluginDtos: [{ pluginCode: 'nowhere' }] } })
  document.querySelector<HTMLElement>('.favourite button')!.click()
  await page.settle()
  expect(page.text()).toContain('跳转路径有误')
  document.querySelector<HTMLElement>('.square-menu:last-child button')!.click()
  await page.settle()
  expect(page.text()).toContain('暂无匹配路径')
})

test('changes of favourites go out one after the other, and a refused one is taken back', async () => {
  await open()
  const answers: ((reply: unknown) => void)[] = []
  page.replies[change] = () => new Promise((resolve) => answers.push(resolve))
  await page.tap('添加', '看板', '日报', '移除盘点')
  expect([favourites(), page.sent(change)]).toEqual([
    ['看板', '日报'],
    [{ moduleCode: 'board', moduleName: '看板模块', seq: 0, type: 0 }],
  ])
  answers[0](refused('常用功能已满'))
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  expect(page.text()).toContain('常用功能已满')
  answers[1](null)
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  // The answer to an older request brings no favourite back.
  await page.tap('完成')
  answers[2](noConnection())
  page.replies['HomeManagement/GetCommonFunctions'] = { basHomePluginDtos: [{ pluginCode: 'daily' }] }
  await vi.waitFor(() => expect(favourites()).toEqual(['日报']))
  await page.tap('添加')
  document.querySelectorAll<HTMLElement>('.square-menu button')[2].click()
  await page.settle()
  expect([page.text().includes('已添加了该菜单'), page.sent(change).length]).toEqual([true, 3])
})

test('a search filters menus and favourites once the user has stopped typing', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await open()
  await page.type('搜索功能', ' 盘 ')
  expect(page.text()).toContain('看板')
  await vi.advanceTimersByTimeAsync(1000)
  expect([page.text().includes('看板'), favourites()]).toEqual([false, ['盘点']])
  await page.type('搜索功能', '没有的')
  await vi.advanceTimersByTimeAsync(1000)
  expect(page.text()).toContain('没有找到')
  vi.useRealTimers()
})
