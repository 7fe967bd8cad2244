import { afterEach, expect, test } from 'vitest'
import { openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import { ageColumns } from './age'
// Imported here, before the first test starts its clock.
import './AgePage.vue'
import './StructurePage.vue'

const t = (_key: string, text: string) => text
test.each([
  [4, 30, ['1~30天', '31~60天', '61~90天', '91以上']],
  [3, 15, ['1~15天', '16~30天', '31以上']],
  [1, 30, ['1以上']],
])('the stock age report has the right columns for %i ranges of %i days', (count, width, texts) =>
  expect(ageColumns({ count, width }, t as never).map(({ text }) => text[1])).toEqual(texts),
)

const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const stocks = {
  'StockManagement/GetAllForSelect': {
    items: [
      { id: 20, stockName: '中心仓', stockCode: 'CK20' },
      { id: 21, stockName: '人民路店仓', stockCode: 'CK21' },
    ],
    totalCount: 2,
  },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (name: string, replies: Replies, more: Parameters<typeof openPage>[1] = {}) =>
  (page = await openPage(`pages/BI/${name}`, { storage: { CurrentShop }, replies: { ...stocks, ...replies }, ...more }))
const conditions = () => page.sent('RptApi/GetAll').map(({ queryCondition }) => queryCondition)
afterEach(() => page?.close())

test('the stock age report begins with the given organisations, and reloads for other age ranges', async () => {
  const row = (stock_name: string) => ({
    barcode: '6901',
    ou_name: '华东公司',
    stock_name,
    qty: 9,
    qtya: 4,
    qtyb: 5,
    num: 1,
  })
  await open('seInventory/seInventory?ouName=华东公司&ouIds=[31]', {
    'RptApi/GetAll': ({ fields }: Sent) => ({ data: [row(`${(fields.queryCondition as { count: string }).count}段`)] }),
  })
  expect([conditions(), page.text()]).toEqual([[], expect.stringContaining('仓库必填')])
  await page.tap('选择仓库', '中心仓', '确定（1）')
  await page.tap('30 天一段', '增加', '确定')
  expect(conditions()).toEqual(
    ['4', '5'].map((count) => ({ ou_id: '31', stock_id: '20', tj_type: '1', count, mz_count: '30' })),
  )
  expect(page.text()).toMatch(/91~120天 121以上.* 5段 华东公司/)
  expect(page.text()).not.toContain('4段')
})

test('a store user sees the structure of the own warehouse in at most five rows and whole per cent', async () => {
  const rows = [
    { inv_qty: 3, product_qty: 2, retail_amount: 90, sku_qty: 3 },
    ...Array.from({ length: 9 }, (_, index) => ({ stock_name: `仓${index}`, inv_qty: 1 })),
  ]
  const properties = {
    items: [
      { id: 8, propertyCode: 'Season' },
      { id: 9, propertyCode: 'Year' },
    ],
  }
  await open(
    'invStrucAnalysis/invStrucAnalysis',
    { 'RptApi/GetAll': { data: rows }, 'PropertyManagement/GetListByCondition': properties },
    { user: storeUser },
  )
  expect(page.text()).toMatch(/仓0 1 33%.*仓4/)
  expect(page.text()).not.toContain('仓5')
  await page.tap('属性')
  expect(conditions()).toEqual([
    { ou_id: '3', stock_id: '21', p_type: '1', p_value_id: '0' },
    { ou_id: '3', stock_id: '21', p_type: '4', p_value_id: '9' },
  ])
  await page.tap('款型')
  expect([conditions().length, page.text()]).toEqual([2, expect.stringMatching(/库存数量 - .*零售金额 - /)])
})
