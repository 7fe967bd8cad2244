import { afterEach, expect, test, vi } from 'vitest'
import { deviceIsAhead } from '#test/deviceClock'
import { customerUser, officeUser, openPage, plain, refused, storeUser, type Replies } from '#test/openPage'
import { dayText, serverTime } from '@/common'
import { events, pages } from '@/platform'
import { openShopDashboard } from '@/reports/bi'
import { setCurrentShop, updateToday } from '@/store'
import './BiPage.vue'

const CurrentShop = { id: 11, name: '人民路店', code: 'S11' }
const shops = [
  { id: 11, shopName: '人民路店' },
  { id: 12, shopName: '解放路店' },
]
const module = (moduleCode: string, ...childNodes: object[]) => ({
  id: 1,
  moduleCode,
  moduleName: moduleCode,
  systemId: 35,
  childNodes,
})
const tree = (...codes: string[]) => [
  module('APPBI', module('companyBI', module('home', ...codes.map((code) => module(code))))),
]
const cards = [
  'SalesSummaryDetails',
  'ShopTargetHomeTotal',
  'ReturnGoodsTotalStore',
  'PayTypeTotal',
  'InventorySurvey',
  'SearchStoreEffectiveness',
  'MemberSalesTotal',
  'EmployyeDetailsList',
  'ProductSalesList',
]
const replies: Replies = {
  'ShopManagement/GetCurrentUserShop': shops,
  'ShopManagement/GetAllForSelect': { items: shops },
  ...Object.fromEntries(cards.map((card) => [`StoreEndManagement/${card}`, null])),
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser, more: Replies = {}, storage = {}) =>
  (page = await openPage('pages/BI/index/index', {
    user,
    storage: { CurrentShop, ...storage },
    replies: { ...replies, ...more },
  }))
const sent = (card: string) => page.sent(`StoreEndManagement/${card}`)
afterEach(() => page.close())

test("a store manager sees today's figures, can reload them, and misses only a card that fails", async () => {
  let amount = 100
  await open(storeUser, {
    'StoreEndManagement/SalesSummaryDetails': () => ({ totalAmount: amount }),
    'StoreEndManagement/PayTypeTotal': refused('服务繁忙'),
    'StoreEndManagement/InventorySurvey': [{ qty: 40 }, { qty: 2 }, { name: '调出', qty: 3 }],
  })
  for (const card of cards) expect(sent(card)).toMatchObject([{ shopId: 11, dateTypeId: 1 }])
  expect(document.body.textContent).toContain('100.00元')
  expect(document.body.textContent).toMatch(/收款.*加载失败，点此重试/)
  // Of the stock movements, only those with a name are shown.
  expect(document.body.textContent).toMatch(/货品数量40件调出3/)
  // An answer without a result counts as 0, not as unknown.
  expect(document.body.textContent).toMatch(/退货额0.00元/)
  amount = 600
  await page.tap('今日')
  expect(document.body.textContent).toContain('600.00元')
  amount = 700
  // The manager looks at another page, and returns.
  await page.tap('更多期间')
  await pages.root.back()
  await page.settle()
  expect(document.body.textContent).toContain('700.00元')
  await page.tap('上月')
  expect(sent('SalesSummaryDetails').at(-1)).toMatchObject({ shopId: 11, dateTypeId: 2 })
})

test('BI opened before the shop is known shows its figures once it is, without opening a dialog', async () => {
  await open(storeUser, {}, { CurrentShop: undefined })
  expect(page.text()).toContain('请先在首页选择店铺')
  setCurrentShop({ id: 11, shopName: '人民路店', shopCode: 'S11' }, { picked: false })
  events.emit('workplaceKnown')
  await page.settle()
  expect(sent('SalesSummaryDetails')).toMatchObject([{ shopId: 11 }])
  expect(page.text()).not.toContain('请先在首页选择店铺')
  expect(document.querySelector('[role="dialog"]')).toBeNull()
})

test("opening a shop's dashboard shows that shop, even if another one was shown since", async () => {
  await open()
  for (const _opening of [1, 2]) {
    await openShopDashboard({ shopId: 11, shopName: '人民路店' })
    await page.settle()
    expect(sent('SalesSummaryDetails').at(-1)).toMatchObject({ shopId: 11 })
    await page.tap('换店铺', '解放路店')
    expect(sent('SalesSummaryDetails').at(-1)).toMatchObject({ shopId: 12 })
  }
})

test('the BI home shows the figures of the new day when it stays open past midnight', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 23, 59, 30) })
  updateToday()
  await open(storeUser)
  vi.setSystemTime(new Date(2027, 0, 21, 0, 0, 30))
  updateToday()
  await page.settle()
  vi.useRealTimers()
  expect(sent('SalesSummaryDetails').map(({ dateTimeStart }) => new Date(String(dateTimeStart)).getDate())).toEqual([
    20, 21,
  ])
  expect(page.text()).toContain('数据范围：01-21')
})

test.each([1, -1])('a device that is %i day ahead shows the figures of the server’s today', async (days) => {
  deviceIsAhead(days)
  const today = serverTime().getDate()
  updateToday()
  await open(storeUser)
  const [{ dateTimeStart, dateTimeEnd }] = sent('SalesSummaryDetails')
  expect([dateTimeStart, dateTimeEnd].map((time) => new Date(String(time)).getDate())).toEqual([today, today])
  expect(page.text()).toContain(`数据范围：${dayText(serverTime())}`)
})

test('the BI home shows the period that was chosen last, even if an earlier answer comes later', async () => {
  const answers: ((answer: object) => void)[] = []
  await open(storeUser, {
    'StoreEndManagement/SalesSummaryDetails': () => new Promise((resolve) => answers.push(resolve)),
  })
  await page.tap('昨日', '本月')
  answers.at(-1)!({ totalAmount: 3 })
  answers[0]({ totalAmount: 1 })
  await vi.waitFor(() => expect(document.body.textContent).toContain('3.00元'))
  await page.settle()
  expect(document.body.textContent).not.toContain('1.00元')
})

test("BI has only the cards of the user's modules, and shows a customer only their own shops", async () => {
  const method = 'BossFlagshipManagement/SearchFlagShipProfile'
  const replies = { [method]: { retailAmount: 5 } }
  await open(officeUser, { ...replies, 'ModuleManagement/GetModulesTree': plain(tree('BIoverview')) })
  expect(page.sent(method)).toEqual([
    { ouIds: [3], dateTimeStart: expect.any(String), dateTimeEnd: expect.any(String), route: 'seOverview' },
  ])
  expect(page.text()).not.toContain('全店铺销售额')
  page.close()
  await open(
    { ...customerUser, userType: 2 },
    { ...replies, 'ModuleManagement/GetModulesTree': plain(tree('BIoverview')) },
    { ContactDetail: { id: 502, contactCode: 'KH502', contactName: '晨光二店' } },
  )
  expect(page.sent(method)).toMatchObject([{ customerSupplierId: 502 }])
  page.close()
  await open(officeUser, { 'ModuleManagement/GetModulesTree': plain(tree()) })
  expect(page.text()).toContain('当前用户没有报表权限 去首页')
})
