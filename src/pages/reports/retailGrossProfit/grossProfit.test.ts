import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, openPage, plain, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { wholeDays } from '@/lists'
import { daysOfRow, totalsOf } from './grossProfit'
import './GrossProfitPage.vue'
import './ProfitTable.vue'

const figures = { notax_amount: 100.1, cost_amount: 60, ml_amount: 40.1, mll: 12.5 }
const rows: Record<string, object[]> = {
  1: [
    { date: '2027-01-05', ...figures },
    { date: '2027-01-06', ...figures, notax_amount: 200.2 },
  ],
  2: [{ product_id: 1011, product_name: '大衣', ...figures }],
  3: [{ brand_id: 2, brand_name: '云麦', ...figures }],
  6: [{ shop_id: 104, shop_name: '武林店', ...figures }],
}
let page: Awaited<ReturnType<typeof openPage>>
const day = (month: number, date: number, isEnd = false) =>
  new Date(2027, month - 1, date, ...(isEnd ? [23, 59, 59] : [0, 0, 0])).toISOString()
const asked = () => page.sent('RptApi/GetAll').map(({ queryCondition }) => queryCondition as Sent['fields'])

async function open(options?: Pick<NonNullable<Parameters<typeof openPage>[1]>, 'user' | 'storage'>) {
  page = await openPage('pages/BI/screen/screen', {
    ...options,
    replies: {
      'ShopManagement/GetAllForSelect': { items: [{ id: 104 }, { id: 105 }] },
      'ModuleManagement/GetModulesTree': plain([{ moduleCode: 'retail_gros_profit_analysis' }]),
      'RptApi/GetAll': ({ fields }: Sent) => ({
        data: rows[String((fields.queryCondition as Sent['fields']).show_type)],
      }),
    },
  })
  await page.stack.open(
    'pages/BI/retail_gros_profit_analysis/retail_gros_profit_analysis?ouIds=[31,32]&ouName=A&topIndex=0',
  )
  await page.settle()
}
beforeEach(() => {
  vi.setSystemTime('2027-01-20T12:00:00Z')
})
afterEach(() => {
  page?.close()
  vi.useRealTimers()
})

test('back restores each level of the retail profit, and a split chosen by hand covers all shops', async () => {
  await open()
  const month = {
    qty_type: '1',
    cost_type: '1',
    bill_date_start: day(1, 1),
    bill_date_end: day(1, 31, true),
    ou_id: '31,32',
    shop_id: '',
    brand_id: '',
    category_id: '',
    product_id: '',
    time_type: '2',
    show_type: '1',
  }
  expect(page.sent('RptApi/GetAll')).toEqual([
    { apiCode: 'retail_gros_profit_analysis', skipCount: 0, maxResultCount: 999_999, queryCondition: month },
  ])
  expect(page.text()).toMatch(/收入 300.30 .*12.5%/)
  await page.tap('2027-01-05', '武林店')
  const ofDay = { ...month, bill_date_start: day(1, 5), bill_date_end: day(1, 5, true) }
  expect(asked().slice(1)).toEqual([
    { ...ofDay, show_type: '6' },
    { ...ofDay, show_type: '2', shop_id: '104' },
  ])
  await page.tap('按品牌')
  expect(asked().at(-1)).toEqual({ ...ofDay, show_type: '3' })
  await page.tap('返回', '返回')
  expect([asked().length, page.find('本月').getAttribute('aria-selected'), page.text().includes('2027-01-06')]).toEqual(
    [4, 'true', true],
  )
  await page.tap('每月')
  expect(asked().at(-1)).toEqual({ ...month, bill_date_end: day(12, 31, true), time_type: '1' })
})

test('a search replaces the opened brand, and the title below a date follows the new period', async () => {
  await open()
  await page.tap('2027-01-05', '本月')
  expect(page.text()).toContain('01-01 – 01-31')
  await page.tap('按品牌', '云麦', '筛选')
  expect(storage.get('searchShowVal')).toMatchObject({ brandIds: [2], brandName: '云麦' })
  storage.set('searchParams', { brandIds: [5], brandName: '晨光', timeindex: 4 })
  await page.stack.back()
  await page.settle()
  expect(asked().at(-1)).toMatchObject({ show_type: '2', brand_id: '5' })
  expect(page.text()).not.toContain('云麦')
})

test('a customer sees the profit of all their own shops, or of the one that they open', async () => {
  await open({ user: customerUser, storage: { ContactDetail: { id: 502 } } })
  await page.tap('2027-01-05', '武林店')
  expect(asked().map(({ shop_id, customer_id }) => [shop_id, customer_id])).toEqual([
    ['104,105', undefined],
    ['104,105', undefined],
    ['104', undefined],
  ])
})

test('a month is limited to the period, a leap year has 29 February, and without income the margin is 0', () => {
  expect(daysOfRow('2024-02', wholeDays('2024-01-01', '2024-12-31'), true)).toEqual(
    wholeDays('2024-02-01', '2024-02-29'),
  )
  expect(daysOfRow('2024-02-01', wholeDays('2024-02-10', '2024-02-20'), true)).toEqual(
    wholeDays('2024-02-10', '2024-02-20'),
  )
  expect(totalsOf([{ notax_amount: 0, cost_amount: 5, ml_amount: -5, mll: 0 }])).toEqual({
    income: 0,
    cost: 5,
    profit: -5,
    margin: 0,
  })
})
