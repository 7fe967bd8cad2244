import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, officeUser, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import './MonthOfShops.vue'
import './ShopMonth.vue'

const report = 'BiStoreRetailReport'
const folder = 'pages/BIreport/POSBi/StoreRetail'
const data = {
  shopId: 102,
  shopName: '武林店',
  ouId: 3,
  ouName: '示范零售',
  areaId: 11,
  year: 2026,
  month: 12,
  topIndex: 3,
}
const row = (shopId: number, shopName: string) => ({
  shopId,
  shopName,
  areaId: 11,
  performanceIndex: 1,
  completionRateIndex: 4,
  completionRate: 85.456,
  actualPayamount: 1234.5,
  typeSaleNums: [
    { dimension: 1, shopCount: 47 },
    { dimension: 5, shopCount: 30 },
  ],
})
const replies: Replies = {
  'ShopManagement/GetAllForSelect': { items: [{ id: 102, shopName: '武林店' }] },
  'ShopManagement/GetCurrentUserShop': [],
  [`${report}/GetCrmServerIsOpen`]: true,
  [`${report}/GetShopTargetFirst`]: { completionRate: 62.756 },
  [`${report}/GetTradeInfo`]: { saleTarget: 275_000 },
  [`${report}/GetShopInfo`]: {},
  [`${report}/GetTradeMonthIndex`]: [
    { date: '2026-12-01T00:00:00', actualPayamount: 5, saleTarget: 10, successRate: 50 },
  ],
  [`${report}/GetVipReport`]: {},
  [`${report}/GetVipProductTop10`]: [{ ouIndex: 2, productName: '围巾' }],
  [`${report}/GetVipJointNumber`]: [],
  [`${report}/GetShopTargetSum`]: ({ fields }: Sent) =>
    fields.year === 2027 && Number(fields.month) > 1
      ? refused('该月份还没有开始')
      : { items: [row(102, '武林店')], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string, more: Replies = {}, user = officeUser, storage = {}) =>
  (page = await openPage(`${folder}/${route}`, { user, storage, replies: { ...replies, ...more } }))
const openMonth = (...more: [Replies?, typeof officeUser?, object?]) =>
  open(`StoreRetailModify?data=${encodeURIComponent(JSON.stringify(data))}`, ...more)
const sent = (method: string) => page.sent(`${report}/${method}`)
const asked = { ouId: 3, areaId: 11, shopId: 102, year: 2026, month: 12, customerId: null }

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test("only one line of a shop's month is open at a time, and it is loaded each time it opens", async () => {
  await openMonth()
  expect([sent('GetTradeInfo'), sent('GetShopInfo')]).toEqual([[asked], [asked]])
  expect(page.text()).toMatch(/62.76%.*销售目标 275,000.00/)
  await page.tap('销售目标', '预计完成率')
  expect(sent('GetTradeMonthIndex')).toEqual([asked, asked])
  expect(page.text().match(/2026\/12 5.00 10.00 50.00%/g)).toHaveLength(1)
  await page.tap('预计完成率')
  expect([sent('GetTradeMonthIndex').length, page.text().includes('50.00%')]).toEqual([2, false])
})

test("member figures are a customer's own, except the multi-piece rate, and need a member system", async () => {
  const ContactDetail = { id: 502, contactCode: 'KH502', contactName: '晨光二店' }
  await openMonth({}, customerUser, { ContactDetail })
  await page.tap('VIP情况', '会员连单率')
  const { areaId: _area, ...vip } = asked
  const { customerId: _customer, ...pieces } = vip
  expect([sent('GetVipProductTop10'), sent('GetVipJointNumber')]).toEqual([[{ ...vip, customerId: 502 }], [pieces]])
  page.close()
  await openMonth({ [`${report}/GetCrmServerIsOpen`]: false })
  expect(page.text()).not.toContain('VIP情况')
})

test("a month's filters always show how many shops they find, and a future month changes nothing", async () => {
  await open('StoreRetailList')
  document.querySelectorAll<HTMLElement>('[role="tab"]')[2].click()
  await page.settle()
  expect(page.text()).toContain('全部店铺 47 已完成目标 0 未完成目标 30')
  expect(page.text()).not.toContain('环比上升')
  await page.tap('未完成目标 30')
  expect(sent('GetShopTargetSum').at(-1)).toEqual({
    ouId: 3,
    ouName: '示范零售',
    year: 2027,
    month: 1,
    customerId: 0,
    moduleId: 0,
    routeName: 'StoreRetail',
    type: 0,
    dimension: 5,
    orderByType: 1,
    SkipCount: 0,
    MaxResultCount: 20,
  })
  await page.tap('自定义', '2月')
  await page.settle()
  expect(page.text()).toMatch(/武林店 4 85.46%.*该月份还没有开始/)
  await page.tap('武林店')
  expect(sent('GetTradeInfo')).toEqual([{ ...asked, year: 2027, month: 1 }])
})

test('filters whose numbers are unknown show none, rather than 0', async () => {
  const answers = [{ items: [row(102, '武林店')], totalCount: 1 }]
  await open('StoreRetailList', { [`${report}/GetShopTargetSum`]: () => answers.pop() ?? refused('数据库繁忙') })
  expect(page.text()).toMatch(/全部店铺 [^0].*武林店/)
})

test("a store user sees the month of their own shop at once, and can't open another shop", async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11' }
  const places = [
    { ouIndex: 1, shopId: 102, shopName: '武林店', areaName: '浙江省', actualPayamount: 9 },
    { ouIndex: 2, shopId: 11, shopName: '人民路店', areaName: '浙江省', actualPayamount: 5 },
  ]
  await open(
    'StoreRetailList',
    { [`${report}/GetTradeOuInfo`]: places, 'ShopManagement/GetCurrentUserShop': [{ id: 11, shopName: '人民路店' }] },
    storeUser,
    { CurrentShop },
  )
  expect([page.stack.top?.route, sent('GetShopTargetSum'), sent('GetTradeInfo')[0]]).toMatchObject([
    `${folder}/StoreRetailModify`,
    [],
    { shopId: 11, month: 1 },
  ])
  await page.tap('全国排名')
  expect(page.text()).toMatch(/武林店 浙江省 - 2 人民路店 浙江省 5.00/)
  page.close()
  await openMonth({}, storeUser, { CurrentShop })
  expect([sent('GetTradeInfo'), page.text().includes('您不能查看该店铺')]).toEqual([[], true])
})
