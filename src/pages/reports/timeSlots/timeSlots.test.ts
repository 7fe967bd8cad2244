import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAppLanguage } from '@/api'
import { officeUser, openPage, storeUser, type Replies } from '#test/openPage'
import './DetailsPage.vue'
import './TimeSlotsPage.vue'
import './TurnedTable.vue'

const folder = 'pages/BIreport/POSBi/biStoreTimeSlotReport'
const CurrentShop = { id: 11, name: '人民路店', code: 'S11' }
const figures = {
  payamount: 1234.5,
  customerPrice: 100,
  cusomerPrice: 100,
  saleDiscount: 0.9,
  associateRate: 1.5,
  closeRate: 0.2,
  qoqRate: null,
  onYearRate: -0.1,
}
const day = (date: number) => new Date(2027, 0, date)
const replies: Replies = {
  'BiStoreTimeSlotReport/GetBiStoreTimeOuTotal': {
    saleAmount: 7500,
    qty: 9,
    billCount: 6,
    customerPrice: 1250,
    shopSaleTargetAmount: 10_000,
  },
  'BiStoreTimeSlotReport/GetBiStoreTimeSlotReport': {
    items: [{ ...figures, startValue: 9, endValue: 10, basTimeConfigId: 4, shopId: 11, shopName: '人民路店' }],
    totalCount: 1,
  },
  'BiStoreTimeSlotReport/GetBiStoreDayOrMonthReport': {
    items: [{ ...figures, dataTime: day(5).toISOString(), shopName: '人民路店' }],
    totalCount: 1,
  },
  'BiStoreTimeSlotReport/GetBiStoreWeetReport': {},
  'BiStoreTimeSlotReport/GetBiStoreTimeSlotReportTotal': { saleAmount: 1234.5, billCount: 37, customerPrice: 100 },
  'BiStoreTimeSlotReport/GetBiStoreDayOrMonthReportTotal': { saleAmount: 1234.5, billCount: 37, customerPrice: 100 },
}
const asked = (method: string) => page.sent(`BiStoreTimeSlotReport/${method}`).at(-1)
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser) =>
  (page = await openPage(`${folder}/biStoreTimeSlotReportList`, { user, storage: { CurrentShop }, replies }))

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page?.close()
  vi.useRealTimers()
})

test('each tab of the time slot report requests the right period, also across the turn of the year', async () => {
  await open()
  const bounds = (first: Date, last: Date) => ({
    startTime: first.toISOString(),
    endTime: new Date(last.getTime() + 86_399_000).toISOString(),
  })
  expect(asked('GetBiStoreTimeSlotReport')).toEqual({
    ouId: 3,
    ...bounds(day(1), day(31)),
    routeName: 'biStoreTimeSlotReport',
    orderByIsAsc: false,
    skipCount: 0,
    maxResultCount: 10,
  })
  expect(asked('GetBiStoreTimeOuTotal')).toEqual({
    ouId: 3,
    ...bounds(day(1), day(31)),
    routeName: 'biStoreTimeSlotReport',
    isMonth: true,
  })
  expect(document.body.textContent).toMatch(/7,500.00元.*75%/)
  expect(page.text()).toMatch(/09:00~10:00 1,234.50 100.00 20.00% 0.00% -10.00%/)
  await page.tap('日分析', '10月')
  expect(asked('GetBiStoreDayOrMonthReport')).toMatchObject(bounds(new Date(2026, 9, 1), new Date(2026, 9, 31)))
  await page.tap('周分析', '上月')
  expect(asked('GetBiStoreWeetReport')).toMatchObject({ year: 2026, month: 12 })
  expect(page.text()).toContain('暂无数据')
  await page.tap('月分析')
  expect(asked('GetBiStoreDayOrMonthReport')).toMatchObject({
    isMonth: true,
    ...bounds(new Date(2026, 9, 31), day(31)),
  })
})

test('a store user sees their own shop, and the clerks of each hour', async () => {
  await open(storeUser)
  expect(asked('GetBiStoreTimeOuTotal')).toMatchObject({ shopId: 11 })
  await page.tap('上月', '09:00~10:00')
  expect(asked('GetBiStoreTimeSlotReport')).toMatchObject({
    startTime: new Date(2026, 11, 1).toISOString(),
    startTimeValue: 9,
    endTimeValue: 10,
    basTimeConfigDtlId: 4,
    dimensionId: 1,
    shopId: 11,
  })
  expect(page.text()).toContain('37.00')
  await page.tap('人民路店')
  for (const method of ['GetBiStoreTimeSlotReport', 'GetBiStoreTimeSlotReportTotal']) {
    expect(asked(method)).toMatchObject({ dimensionId: 2, shopId: 11, startTimeValue: 9 })
  }
  await page.stack.back()
  await page.settle()
  expect(asked('GetBiStoreTimeSlotReport')).toMatchObject({ dimensionId: 1, startTimeValue: 9 })
})

test('the details of a day are about that day, whatever the list shows', async () => {
  await open()
  await page.tap('日分析', '2027/01/05')
  expect(asked('GetBiStoreDayOrMonthReportTotal')).toMatchObject({
    startTime: day(5).toISOString(),
    endTime: new Date(2027, 0, 5, 23, 59, 59).toISOString(),
  })
})

test('at most three columns can be frozen, which come first, and at least three stay visible', async () => {
  await open()
  const heads = () => [...document.querySelectorAll('th')].map((head) => head.textContent)
  await page.tap('表格设置', '冻结 同比', '冻结 环比', '冻结 成交率')
  expect(page.text()).toContain('冻结的字段不能超过3列')
  await page.tap('隐藏 客单价', '隐藏 成交率', '隐藏 销售金额', '隐藏 环比')
  expect(page.text()).toContain('隐藏的字段至少保留3列')
  await page.tap('确定')
  expect(heads()).toEqual(['时间段分析', '环比', '同比'])
})

test('the landscape table loads what the report showed, or the whole report when nothing was given', async () => {
  const params = {
    ouId: 31,
    shopId: 11,
    dimensionId: 2,
    startTime: day(1).toISOString(),
    endTime: day(9).toISOString(),
  }
  const record = encodeURIComponent(JSON.stringify({ tableType: 'mothEmployeeColumn', params }))
  page = await openPage('pages/BI/screen/screen', { replies })
  await page.stack.open(`${folder}/base/landscapescreen?params=${record}`)
  await page.settle()
  expect(page.sent('BiStoreTimeSlotReport/GetBiStoreDayOrMonthReport')).toMatchObject([{ ...params, skipCount: 0 }])
  await page.tap('返回')
  expect(page.stack.top?.route).toBe('pages/BI/screen/screen')
  await page.stack.open(`${folder}/base/landscapescreen`)
  await page.settle()
  expect(asked('GetBiStoreTimeSlotReport')).toMatchObject({ ouId: 3 })
})

test('the tabs of the time slot report are renamed when their texts arrive late', async () => {
  await open()
  page.replies['Language/GetLanguageTextsOfModule'] = { daybiStoreTimeSlotReport: 'Days' }
  setAppLanguage('en')
  await vi.waitFor(() => page.find('Days'))
  setAppLanguage('zh-Hans')
})
