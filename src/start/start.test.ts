import { afterEach, beforeEach, expect, test } from 'vitest'
import { settings } from '@/api'
import { events, tabBar } from '@/platform'
import { noConnection, officeUser, openPage, plain } from '#test/openPage'
import { storage } from '#test/storage'
import { loadChainMenus } from './chainMenus'
import { findFirstPage, learnTabs } from './learnTabs'
import { firstPage } from './tabs'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

const menus = 'category/list'
const homes = 'page/query'
const given = plain({
  code: '200',
  data: [{ id: 1, name: '门店运营', status: true, menus: [{ id: 1, status: true }] }],
})
const none = plain({ code: 200, data: [] })
const home = plain({ code: 200, data: { data: [{}] } })
const noHome = plain({ code: 200, data: { data: [] } })
const tabs = () => tabBar.items.value.map(({ index, text }) => `${index} ${text}`)

test.each([
  [
    'the chain’s menus and a home',
    [1, 7, 8],
    given,
    home,
    'pages/kivoHome/pages/serviceHome/index',
    ['0 首页', '1 服务广场', '2 BI', '6 我的'],
  ],
  ['a home alone', [1, 8], none, home, 'pages/home/home', ['0 首页', '1 功能', '2 BI', '6 我的']],
  ['nothing of the chain', [1], none, noHome, 'pages/home/home', ['1 首页', '6 我的']],
  [
    'rooms beside shops',
    [7, 10, 8],
    given,
    noHome,
    'pages/kivoHome/pages/serviceHome/index',
    ['1 服务广场', '2 BI', '5 房务', '6 我的'],
  ],
  ['rooms alone', [10, 7], given, noHome, 'pages/smartMachine/smartMachineHome', ['5 房务', '6 我的']],
])(
  'a user with %s gets the matching first page and tabs',
  async (_case, applyScopeIds, menusFound, homesFound, first, shown) => {
    page = await openPage('pages/index/help/help', {
      user: { ...officeUser, applyScopeIds },
      replies: { [menus]: menusFound, [homes]: homesFound },
    })
    await learnTabs()
    expect([firstPage(), tabs()]).toEqual([`/${first}`, shown])
  },
)

test.each([
  ['the sign-in', 'pages/index/help/help', { logingSomeData: { onlyPlatform: true } }],
  ['the address of the square', 'pages/kivoHome/pages/serviceHome/index?onlyPlatform=1', {}],
])('%s can limit the user to the platform, without BI', async (_who, address, kept) => {
  page = await openPage(address, {
    user: { ...officeUser, applyScopeIds: [1, 8] },
    storage: kept,
    replies: { [menus]: given, [homes]: home },
  })
  await learnTabs()
  expect(tabs()).toEqual(['0 首页', '1 服务广场', '6 我的'])
})

test("a new user's first page is requested at sign-in, and is later known without a connection", async () => {
  page = await openPage('pages/index/help/help', { replies: { [menus]: given, [homes]: home } })
  expect(await findFirstPage()).toBe('/pages/kivoHome/pages/serviceHome/index')
  page.replies[menus] = page.replies[homes] = noConnection()
  await learnTabs()
  expect([await findFirstPage(), page.sent(menus).length]).toEqual(['/pages/kivoHome/pages/serviceHome/index', 2])
  storage.clear()
  expect(await findFirstPage()).toBe('/pages/home/home')
})

test('the next user doesn’t get the menus that were requested for the last one', async () => {
  const answers = [given, none]
  page = await openPage('pages/login/login', { replies: { [menus]: () => answers.shift() } })
  const last = loadChainMenus()
  events.emit('TOKEN_UPDATED', { token: 'T2', aliToken: 'Bearer T2', refresh: false })
  expect(await Promise.all([last, loadChainMenus()])).toMatchObject([[{ name: '门店运营' }], []])
})
