import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import '@/dashboards/StoreDashboard.vue'
import { definePages, pages, registerPages } from '@/platform'
import { openPage, plain, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './HomePage.vue'

registerPages(definePages('test', { behind: { load: async () => ({ default: () => '业绩' }) } }))
const data = (found: unknown) => plain({ code: 200, message: '', data: found })
const store = (shopId: number, employeeTypeId = 5) => ({
  id: shopId * 10,
  shopId,
  shopId_ShopName: `店${shopId}`,
  employeeTypeId,
})
const figures: Replies = {
  performance: data({
    sale: {
      todayAmount: 1200.5,
      yoyTodayAmount: -3.5,
      monthAmount: 1,
      yoyMonthAmount: 0,
      todayOuRanking: 2,
      todayGroupRanking: 9,
    },
    target: { todayTarget: 1000, todayRate: 120 },
    commission: {},
  }),
  memberData: data([{ saleVipNum: 12, vipSaleRatio: 89.9, vipSaleRatioFirst: 95, vipAccuracy: 80, vipBinding: 0 }]),
  milkInfo: data({ milk: [] }),
  infiltration: data([]),
  memberChance: data({
    deposit: [{ milkTimeoutCount: 3, milkTimeoutRate: 0, weekBirthday: 1 }],
    tag: [{ weekBirthday: 4, monthBirthday: 8 }],
  }),
}
const ofArea = (area: string, answers = figures) =>
  Object.fromEntries(Object.entries(answers).map(([name, answer]) => [`${area}/${name}`, answer]))
const shops = [
  { id: 12, shopName: '解放路店', type: 0 },
  { id: 13, shopName: '滨江店', type: 0 },
]
const entries = [
  { gridName: '看板', skipUrl: 'https://chain.test/prod/h5Extend/#/a', jumpUrl: 'https://chain.test/b' },
  { gridName: '实收', skipUrl: '/pages/index/help/help' },
]
let page: Awaited<ReturnType<typeof openPage>>
async function open(home: string, replies: Replies = {}, words = '今日销售(元)') {
  page = await openPage('pages/kivoHome/kivoHome', {
    user: { ...storeUser, employeeCode: 'E7' },
    storage: { CurrentShop: { id: 12, name: '解放路店' } },
    replies: {
      'page/query': data({ data: [{ name: '门店', moduleCode: `appFirstScreen.${home}` }] }),
      'category/list': data([]),
      'pages/commonlyUsed': data(entries),
      'ShopManagement/GetCurrentUserShop': shops,
      'EmployeeManagement/GetAll': {
        items: [
          { employeeCode: 'E8' },
          { employeeCode: 'E7', ouId: 31, employeeShops: [store(12), store(13), store(14, 2)] },
        ],
      },
      ...ofArea('shop'),
      ...ofArea('employee'),
      ...replies,
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain(words))
  await page.settle()
}
const card = (title: string) =>
  [...document.querySelectorAll('.store-cards button')].find((button) => button.firstChild!.textContent === title)!
const cardText = (title: string) => card(title).textContent!.replace(title, '')
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

test('a clerk sees their own figures and rank, with bad values in red', async () => {
  await open('shopEmployee')
  expect(page.sent('employee/performance')).toEqual([{ OuIds: [3], EmployeeIds: 1001 }])
  expect(page.sent('employee/memberChance')).toEqual([{ OuIds: [3], EmployeeIds: 1001, tapType: 'homePage' }])
  expect(
    [
      '今日销售(元)',
      '今日目标(元)',
      '本月佣金(元)',
      '消费会员数',
      '生日准确率',
      '企微添加率',
      '奶粉寄存超时未取',
      '本周生日会员',
      '孕妈',
    ].map(cardText),
  ).toEqual([
    '1,200.5组织排名:2集团排名:9',
    '1,000达成率:120%',
    '-组织排名:-',
    '12组织第一:-',
    '80%组织第一:-',
    '0组织第一:-',
    '3人占比:0',
    '4人本月生日:8人',
    '-',
  ])
  expect(
    ['会销比', '生日准确率', '企微添加率', '会员卡激活率'].map((title) => !!card(title).querySelector('b.worse')),
  ).toEqual([true, false, true, false])
})

test('a manager can change shops, and a late answer for the previous shop is dropped', async () => {
  await open('storeManager')
  expect(page.sent('shop/memberData')).toEqual([{ OuIds: [31], ShopIds: 12, tapType: 'homePage' }])
  expect([cardText('今日销售(元)'), cardText('本月销售(元)')]).toEqual(['1,200.5同比:-3.5%', '1同比:-'])
  let late = (_answer: unknown) => {}
  page.replies['shop/performance'] = (request: { body: { ShopIds: number } }) =>
    request.body.ShopIds === 13 ? new Promise((resolve) => (late = resolve)) : figures.performance
  await page.tap('店12', '店13')
  expect(cardText('今日销售(元)')).toBe('-同比:-')
  await page.tap('店13', '店12')
  late(data({ sale: { todayAmount: 77 }, target: {}, commission: {} }))
  await page.settle()
  expect(cardText('今日销售(元)')).toBe('1,200.5同比:-3.5%')
})

test('returning to the page loads the shop’s figures again', async () => {
  await open('storeManager')
  await page.tap('店12', '店13')
  page.replies['shop/performance'] = data({ sale: { todayAmount: 5 }, target: {}, commission: {} })
  await page.stack.open('test/behind')
  await page.stack.back()
  await page.settle()
  expect(page.sent('shop/performance').at(-1)).toMatchObject({ ShopIds: 13 })
  expect(cardText('今日销售(元)')).toBe('5同比:-')
})

test('all common functions but the first ask which shop they are for', async () => {
  await open('shopEmployee')
  const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
  await page.tap('看板')
  expect(decodeURIComponent(opened.mock.lastCall![0])).toBe('/pages/h5Entry/h5Entry?src=https://chain.test/b')
  await page.tap('实收')
  expect(opened).toHaveBeenCalledTimes(1)
  await page.tap('滨江店')
  expect([
    opened.mock.lastCall![0],
    (storage.get('CurrentShop') as { id: number; type: number }).id,
    storage.get('homePageDataXy'),
  ]).toEqual(['/pages/index/help/help', 13, { isHomePage: true }])
  // If the user taps another entry meanwhile, only that one opens.
  let answer = (_shops: object[]) => {}
  page.replies['ShopManagement/GetCurrentUserShop'] = () => new Promise((done) => (answer = done))
  await page.tap('实收', '看板')
  answer([{ id: 13, shopName: '滨江店', type: 0 }])
  await page.settle()
  expect(opened.mock.lastCall![0]).toContain('h5Entry')
  opened.mockRestore()
})

test('a user who manages no shop sees a message', async () => {
  await open('storeManager', { 'EmployeeManagement/GetAll': { items: [] } }, '您还不是任何店铺的店长')
})
