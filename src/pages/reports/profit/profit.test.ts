import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { officeUser, openPage, plain, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import './ExpensePage.vue'
import './ProfitPage.vue'

const profit = (method: string) => `BiStoreProfitReport/${method}`
const expenses = (method: string) => `BiExpenseReport/${method}`
const area = (opAreaId: number, opAreaName: string) => ({
  opAreaId,
  opAreaName,
  areaParentId: 1,
  areaParentName: '华东战区',
  isAreaParent: false,
})
const figures = {
  amount: 1000,
  productCostAmount: 600,
  grossProfit: 400,
  grossMargin: 0.4,
  shopAmount: 500,
  netProfit: -100,
  netMargin: -0.1,
}
const replies: Replies = {
  'ModuleManagement/GetModulesTree': plain([
    { moduleCode: 'Report', childNodes: [{ moduleCode: 'biStoreProfitReport' }] },
  ]),
  [profit('GetUpdateDateTime')]: null,
  [expenses('GetUpdateDateTime')]: null,
  [profit('GetOpAreaList')]: [area(11, '浙江省'), area(12, '上海市')],
  [profit('GetBiStoreReportDataAll')]: { ...figures, netMargin: 0.2534 },
  [profit('GetBiStoreReportData')]: ({ fields }: Sent) => ({
    items: Array.from({ length: fields.SkipCount ? 1 : 10 }, (_, index) => ({
      ...figures,
      netProfit: -200 - index - Number(fields.SkipCount),
    })),
    totalCount: 11,
  }),
  [profit('GetBiStoreShopReportDateTotal')]: figures,
  [profit('GetBiStoreShopReportDate')]: {
    items: [{ ...figures, shopId: 104, shopName: '漳州店', amount: 0, netMargin: null }],
    totalCount: 1,
  },
  [profit('GetShopInfo')]: figures,
  [profit('GetShopProductList')]: {
    items: [{ productCode: 'YM1', productName: '大衣', grossProfit: -3.5 }],
    totalCount: 1,
  },
  [expenses('GetOpAreaList')]: [area(11, '浙江省')],
  [expenses('GetShopSumAmount')]: 1234.5,
  [expenses('GetShopList')]: { items: [{ shopId: 104, shopName: '武林店', amount: 1234.5 }], totalCount: 1 },
  [expenses('GetShopInfo')]: [
    { expenseItemSubjectName: '租金', expenseAmount: 0.1 },
    { expenseItemSubjectName: '工资', expenseAmount: 0.2 },
  ],
}
let page: Awaited<ReturnType<typeof openPage>>
async function open(name: string, more: Replies = {}, user = officeUser, storage = {}) {
  page = await openPage('pages/BI/screen/screen', {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' }, ...storage },
    replies: { ...replies, ...more },
  })
  await page.stack.open(`pages/Report/${name}/${name}List`)
  await page.settle()
}
const local = (year: number, month: number, date: number, isEnd = false) =>
  new Date(year, month - 1, date, ...(isEnd ? [23, 59, 59] : [0, 0, 0])).toISOString()

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test("another month for a shop's profit leaves the levels above unchanged, and back reloads none", async () => {
  await open('biStoreProfitReport')
  await page.tap('上月')
  const december = { startTime: local(2026, 12, 1), endTime: local(2026, 12, 31, true) }
  const filters = { theaterGeneralManager: '', marketLeader: '', customerIds: [], shopStatus: null }
  expect(page.sent(profit('GetOpAreaList')).at(-1)).toEqual({
    ouIds: [3],
    routeName: 'biStoreProfitReport',
    customerId: 0,
    ...december,
    areaParentIds: [],
    opAreaIds: [],
    ...filters,
  })
  expect(page.text()).toContain('净利率% 25.34')
  await page.tap('华东战区/上海市', '再看 10 条')
  expect(page.text()).toMatch(/-200.00 .*-210.00/)
  expect(page.sent(profit('GetBiStoreReportData'))).toMatchObject([
    { areaParentIds: [1], opAreaIds: [12], ...december, SkipCount: 0, MaxResultCount: 10 },
    { SkipCount: 10 },
  ])
  await page.tap('店铺明细')
  const asked = {
    ouIds: [3],
    ouName: '示范零售',
    ...december,
    SkipCount: 0,
    MaxResultCount: 10,
    areaParentIds: [1],
    opAreaIds: [12],
    isAreaParent: false,
    ...filters,
  }
  expect(page.sent(profit('GetBiStoreShopReportDate'))).toEqual([asked])
  expect(page.text()).toMatch(/漳州店 -100.00 0 /)
  await page.tap('漳州店', '本月')
  const january = { startTime: local(2027, 1, 1), endTime: local(2027, 1, 31, true) }
  expect(page.sent(profit('GetShopProductList')).at(-1)).toEqual({
    ...january,
    SkipCount: 0,
    MaxResultCount: 10,
    shopStatus: null,
    shopId: 104,
    shopName: '漳州店',
  })
  const before = page.sent(profit('GetOpAreaList')).length
  await page.tap('返回', '返回')
  expect([
    page.find('上月').getAttribute('aria-selected'),
    page.sent(profit('GetOpAreaList')).length,
    page.sent(profit('GetBiStoreShopReportDate')).length,
  ]).toEqual(['true', before, 1])
})

test('each level of the profit report names the search filters that apply to it', async () => {
  const found = { areaParentIds: [1], areaParentIdName: '华东战区', marketLeader: '何静', shopStatus: 1 }
  await open('biStoreProfitReport', {}, officeUser, { searchParams: { ...found, timeindex: 3 } })
  const chips = () => [...document.querySelectorAll('.list-narrowings button')].map((chip) => chip.textContent?.trim())
  expect(chips()).toEqual(['店铺状态 启用', '何静', '华东战区'])
  await page.tap('华东战区/上海市', '店铺明细')
  expect(chips()).toEqual(['店铺状态 启用', '何静'])
  expect(page.sent(profit('GetBiStoreShopReportDate')).at(-1)).toMatchObject({ opAreaIds: [12], marketLeader: '何静' })
  await page.tap('漳州店')
  expect(chips()).toEqual(['店铺状态 启用'])
})

test('each level of the profit report shows when its own figures were updated', async () => {
  let time = '2027-01-20T08:30:00Z'
  await open('biStoreProfitReport', { [profit('GetUpdateDateTime')]: () => time })
  time = '2027-01-20T09:45:00Z'
  await page.tap('华东战区/上海市', '店铺明细')
  expect(page.text()).toContain('更新于 01-20 09:45')
  await page.tap('返回')
  expect(page.text()).toContain('更新于 01-20 08:30')
})

test("when a month of the profit report can't be loaded, the month shown before stays visible", async () => {
  await open('biStoreProfitReport', {
    [profit('GetOpAreaList')]: ({ fields }: Sent) =>
      fields.startTime === local(2026, 12, 1) ? refused('该月份没有结账') : [area(12, '上海市')],
  })
  await page.tap('上月')
  await page.settle()
  expect(document.body.textContent).toMatch(/上海市.*该月份没有结账/)
  expect(page.find('本月').getAttribute('aria-selected')).toBe('true')
})

test("a user without the profit module can't open the report by its address", async () => {
  await open('biStoreProfitReport', {
    'ModuleManagement/GetModulesTree': plain([{ moduleCode: 'Report', childNodes: [] }]),
  })
  expect([page.text().includes('您没有查看权限'), page.sent(profit('GetOpAreaList'))]).toEqual([true, []])
})

test("expenses lead from an area to a shop's items, and a store user sees only those of the store", async () => {
  await open('biExpenseReport')
  const month = { startTime: local(2027, 1, 1), endTime: local(2027, 1, 31, true) }
  const all = {
    ouIds: [3],
    ouName: '示范零售',
    customerId: 0,
    routeName: 'biExpenseReport',
    ...month,
    opAreaId: 0,
    SkipCount: 0,
    MaxResultCount: 10,
  }
  expect(page.sent(expenses('GetOpAreaList'))).toEqual([{ ouIds: [3], ...month, routeName: 'biStoreProfitReport' }])
  await page.tap('浙江省')
  expect(page.sent(expenses('GetShopSumAmount'))).toEqual([all])
  await page.tap('武林店')
  expect(page.sent(expenses('GetShopList'))).toEqual([{ ...all, opAreaId: 11 }])
  expect(page.sent(expenses('GetShopInfo'))).toEqual([{ shopId: 104, shopName: '武林店', ...month }])
  expect(document.body.textContent).toContain('小计0.30元')
  page.close()
  await open('biExpenseReport', {}, storeUser)
  expect([page.sent(expenses('GetShopInfo')), page.sent(expenses('GetOpAreaList'))]).toMatchObject([
    [{ shopId: 11, shopName: '人民路店' }],
    [],
  ])
})

test('the landscape profit report keeps its filters, and back goes up a level before it leaves', async () => {
  page = await openPage('pages/BI/screen/screen', { replies })
  const params = {
    ouIds: [31],
    ouName: '华东公司',
    shopStatus: 1,
    startTime: local(2026, 12, 1),
    endTime: local(2026, 12, 31, true),
  }
  const record = encodeURIComponent(JSON.stringify({ tableType: 'isCus', params }))
  await page.stack.open(`pages/Report/biStoreProfitReport/base/landscapescreen?params=${record}`)
  await page.settle()
  expect(page.sent(profit('GetOpAreaList'))).toMatchObject([{ ouIds: [31], startTime: params.startTime }])
  await page.tap('华东战区/上海市', '店铺明细')
  expect(page.sent(profit('GetBiStoreShopReportDate'))).toMatchObject([{ ...params, opAreaIds: [12] }])
  await page.tap('返回')
  expect(page.text()).toContain('华东战区/上海市')
  await page.tap('返回')
  expect(page.stack.top?.route).toBe('pages/BI/screen/screen')
})
