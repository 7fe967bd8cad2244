import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, officeUser, openPage, storeUser, type Replies } from '#test/openPage'
import './SalesByTime.vue'

const CurrentShop = { id: 11, name: '人民路店', code: 'S11' }
const figures = { payamount: 1234.5, qty: 9, billCount: 6, customerPrice: 205.75 }
const replies: Replies = {
  'PosOrderDayManagement/GetShopDayPosOrderReport': {
    items: [{ ...figures, billDate: '2027-01-19T16:00:00Z', shopName: '湖滨店' }],
    totalCount: 1,
  },
  'PosOrderMonthManagement/GetShopMonthPosOrderReport': {
    items: [{ ...figures, year: 2027, month: 1 }],
    totalCount: 1,
  },
  'PosOrderDayManagement/GetUpdateDateTime': '2027-01-20T08:30:00Z',
  'PosOrderMonthManagement/GetUpdateDateTime': null,
}
const day = 'PosOrderDayManagement/GetShopDayPosOrderReport'
const month = 'PosOrderMonthManagement/GetShopMonthPosOrderReport'
let page: Awaited<ReturnType<typeof openPage>>
const open = async (by: 'Daily' | 'Monthly', user = officeUser) =>
  (page = await openPage(`pages/Report/store${by}Sales/store${by}Sales`, {
    user,
    storage: { CurrentShop, ContactDetail: { id: 502, contactName: '晨光二店' } },
    replies,
  }))

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('daily sales can be listed by shop, and show their update time exactly as the server sent it', async () => {
  await open('Daily')
  await page.tap('按店铺', '上月')
  expect(page.sent(day).at(-1)).toEqual({
    RouteName: 'singleStoreDaySales',
    groupId: 1,
    billDateType: 0,
    ouIds: [3],
    ouName: '示范零售',
    shopIds: [],
    shopName: '',
    opAreaIds: [],
    opAreaName: '',
    sorting: '',
    reportDimension: '3',
    skipCount: 0,
    maxResultCount: 10,
    billDateBegin: new Date(2026, 11, 1).toISOString(),
    billDateEnd: new Date(2026, 11, 31, 23, 59, 59).toISOString(),
  })
  expect(page.text()).toMatch(/2027-01-20 08:30:00.*湖滨店.*1,234.50/)
})

test('daily sales that are loaded again show their new update time', async () => {
  let time = '2027-01-20T08:30:00Z'
  page = await openPage('pages/Report/storeDailySales/storeDailySales', {
    user: officeUser,
    storage: { CurrentShop },
    replies: { ...replies, 'PosOrderDayManagement/GetUpdateDateTime': () => time },
  })
  time = '2027-01-20T09:45:00Z'
  await page.tap('昨日')
  expect(page.text()).toContain('2027-01-20 09:45:00')
})

test('months that are chosen for the monthly sales apply only after 确定', async () => {
  await open('Monthly')
  await page.tap('筛选', '2026年', '11月', '12月')
  expect(page.sent(month)).toHaveLength(1)
  await page.tap('确定')
  expect(page.sent(month)).toMatchObject([
    { year: '2027', months: [] },
    { year: '2026', months: [11, 12], reportDimension: '0' },
  ])
})

test('monthly sales left open over New Year show the new year, unless the user has chosen a year', async () => {
  await open('Monthly')
  vi.setSystemTime('2028-01-01T08:00:00Z')
  await page.tap('筛选', '1月', '确定', '筛选', '2027年', '确定')
  expect(page.sent(month)).toMatchObject([{ year: '2027' }, { year: '2028' }, { year: '2027' }])
})

test('resetting the monthly sales leaves the office without an organisation until it chooses one', async () => {
  await open('Monthly')
  await page.tap('筛选', '重置', '确定')
  expect(page.sent(month)).toMatchObject([{ ouIds: [3] }, { ouIds: [], ouName: '' }])
  expect(page.find('筛选').className).not.toContain('filtered')
})

test.each([
  ['a shop', storeUser, '人民路店', { shopIds: [11] }],
  ['a customer', customerUser, '晨光二店', { customerId: 502, shopIds: [] }],
])('%s sees only their own monthly sales, also after a reset', async (_who, user, name, own) => {
  await open('Monthly', user)
  expect(page.text()).toContain(name)
  await page.tap('筛选', '重置', '11月')
  expect(page.find('组织').closest('button')?.disabled).toBe(true)
  await page.tap('确定')
  expect(page.sent(month)).toMatchObject([own, { ...own, months: [11] }])
})
