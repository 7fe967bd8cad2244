import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { contributionSpan } from '@/dashboards'
import { pages } from '@/platform'
import { openPage, plain, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './OuPage.vue'

const data = (found: unknown) => plain({ code: 200, message: '', data: found })
const leaf = (moduleCode: string) => ({ moduleCode, childNodes: [] })
const tree = [{ id: 31, ouName: '华东公司', code: 'HD', children: [{ id: 311, ouName: '杭州分公司', children: null }] }]
const customers = [
  { customerId: 501, contactCode: 'A', contactName: '甲', status: 1, defaultCustomer: true },
  { customerId: 502, contactCode: 'B', contactName: '乙', status: 1 },
  { customerId: 503, contactCode: 'C', contactName: '丙', status: 0 },
]
const replies = (more: Replies = {}): Replies => ({
  'OuManagement/GetTreeWithOuType': tree,
  'ModuleManagement/GetModulesTree': plain([
    leaf('retailAnalysisSalesPerson'),
    leaf('salesCustomerReconciliationSaleMan'),
  ]),
  'grid/header': data([
    { gridCode: 'a', remark: '旧' },
    { gridCode: 'a', remark: '销售含税' },
  ]),
  'Intelligence/saleTotalNew': data([{ todayAmount: 7.5, yoyTodayAmount: -3.5, monthAmount: 90, yoyMonthAmount: 0 }]),
  'Intelligence/vipAnalysisNew': data([{ saleVipNum: 12, vipAccuracy: 85.3 }]),
  'Intelligence/coreMilkNew': data({ core_milk_qty: [{ coreMilkQty: 5 }] }),
  'Intelligence/infiltrationNew': data([]),
  // Without events there is no list.
  'Intelligence/legionEnrol': data(null),
  'membercontribution/membercontributionNew': data({}),
  'find/userContacts': data({ userCustomerDtos: customers }),
  'Intelligence/ContactAccount': data({
    account: [{ ouId: 311, ouName: '杭州分公司', custId: 501, ymonth: '2026-12' }],
    confirm: [{ ouId: 311, billCount: 2 }],
  }),
  'Intelligence/service': data({}),
  ...more,
})
let page: Awaited<ReturnType<typeof openPage>>
const open = async (name: string, more?: Replies) => {
  page = await openPage(`pages/kivoHome/pages/${name}`, { replies: replies(more) })
  await page.settle()
}
const kpi = (index: number) => document.querySelectorAll('.kpi')[index].textContent
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page.close())

test('a salesman sees the first organisation’s day, and the pages behind it open for it too', async () => {
  await open('salesMan')
  expect(kpi(0)).toBe('今日销售(万)7.5同比:-3.5%本月销售(万)-同比:-本年销售(万)-同比:-')
  expect(page.text()).not.toContain('加载失败')
  expect([page.sent('Intelligence/saleTotalNew'), page.sent('membercontribution/membercontributionNew')[0]]).toEqual([
    [{ OuIds: [31] }],
    { ...contributionSpan(new Date().getFullYear()), OuIds: [31], saleType: 'month', dateType: 'homePage' },
  ])
  const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
  document.querySelector<HTMLElement>('.kpi')!.click()
  expect([opened.mock.lastCall![0], storage.get('homePageDataXy')]).toEqual([
    '/pages/Report/RetailInquiry/salesManRetailInquiry?isHomePage=1',
    { id: 31, ouId: 31, ouName: '华东公司', code: 'HD', formSalesMan: true },
  ])
  document.querySelectorAll<HTMLElement>('.kpi')[1].click()
  await page.settle()
  expect([opened.mock.calls.length, page.text().includes('暂无权限')]).toEqual([1, true])
  await page.tap('会员贡献（元）')
  expect(decodeURIComponent(opened.mock.lastCall![0])).toContain(
    '/#/memberContributionsSalesman&ouId=31&ouName=华东公司',
  )
  opened.mockRestore()
})

test('a salesman who comes back sees the day’s new figures, with the time at which they arrived', async () => {
  vi.setSystemTime('2027-01-19T01:00:00Z')
  await open('salesMan')
  expect(page.text()).toContain('2027-01-01至2027-01-19 09:00')
  vi.setSystemTime('2027-01-19T09:00:00Z')
  page.replies['Intelligence/saleTotalNew'] = data([{ todayAmount: 20 }])
  await page.stack.open('/pages/Buyer/wholesaleAccount/BindCustomers')
  await page.stack.back()
  await page.settle()
  expect(kpi(0)).toContain('今日销售(万)20')
  expect(page.text()).toContain('2027-01-01至2027-01-19 17:00')
  vi.useRealTimers()
})

test('if one figure of an organisation fails to load, none is shown, and one tap loads all again', async () => {
  await open('salesManProvinceManager', { 'Intelligence/coreMilkNew': plain({ code: 500, message: '仓库维护中' }) })
  expect(page.text()).toContain('仓库维护中')
  expect(kpi(0)).toBe('今日销售(万)-同比:-本月销售(万)-同比:-本年销售(万)-同比:-')
  expect(document.querySelector('.ring')!.textContent).toBe('-')
  page.replies['Intelligence/coreMilkNew'] = data({})
  await page.tap('加载失败，点此重试')
  expect([kpi(0), document.querySelector('.ring')!.textContent]).toEqual([
    '今日销售(万)7.5同比:-3.5%本月销售(万)90同比:+0%本年销售(万)-同比:-',
    '85.3%',
  ])
})

test('only an organisation without others below it can be chosen', async () => {
  await open('salesManProvinceManager')
  await page.tap('示范零售', '华东公司')
  expect(page.sent('Intelligence/saleTotalNew')).toHaveLength(1)
  await page.tap('杭州分公司')
  expect(page.sent('Intelligence/saleTotalNew').at(-1)).toEqual({ OuIds: [311] })
})

test('the customer card loads for the chosen customer, and opens that customer’s deliveries', async () => {
  await open('salesMan')
  expect(page.sent('Intelligence/ContactAccount')).toEqual([{ CustID: 501 }])
  await page.tap('客户对账')
  expect(page.text()).toContain('暂无权限')
  const opened = vi.spyOn(pages.root, 'open').mockResolvedValue(true)
  // In the salesman's modules, the rights to these two pages are swapped.
  await page.tap('收货确认 2')
  expect([opened.mock.lastCall![0], storage.get('receiptConfirmationKV')]).toEqual([
    '/pages/financial/receiptConfirmation/detail',
    expect.objectContaining({ ouId: 311, confirmCustId: '501', isKvHome: true }),
  ])
  opened.mockRestore()
  await page.tap('甲')
  expect([...document.querySelectorAll('.choices button span')].map((row) => row.firstChild!.textContent)).toEqual([
    '乙',
    '甲',
    '丙',
  ])
  await page.tap('乙')
  expect(page.sent('Intelligence/ContactAccount').at(-1)).toEqual({ CustID: 502 })
})

test('a customer is shown once it is bound, and a confirmed delivery no longer counts as waiting', async () => {
  await open('salesMan', { 'find/userContacts': data(null) })
  expect(page.text()).toContain('暂未绑定任何客户')
  page.replies['find/userContacts'] = data({ userCustomerDtos: customers })
  const comeBack = async () => {
    await page.stack.open('/pages/Buyer/wholesaleAccount/BindCustomers')
    await page.stack.back()
    await page.settle()
  }
  await comeBack()
  expect(page.text()).toContain('收货确认 2')
  page.replies['Intelligence/ContactAccount'] = data({
    account: [{ ouId: 311, ouName: '杭州分公司' }],
    confirm: [{ ouId: 311, billCount: 1 }],
  })
  await comeBack()
  expect(page.text()).toContain('收货确认 1')
})

test('a year of contributions begins and ends at midnight in the chain’s time zone', () =>
  expect(contributionSpan(2025)).toEqual({ Sdate: '2024-12-31 16:00:00', Edate: '2025-12-31 15:59:59' }))
