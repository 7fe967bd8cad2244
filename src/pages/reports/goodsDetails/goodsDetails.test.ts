import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { officeUser, openPage, storeUser, type Sent } from '#test/openPage'
import './GoodsDetails.vue'

const size = (stock_id: number, stock_name: string, name: string, ky_inv_qty: number, color = '黑') => ({
  stock_id,
  stock_name,
  color,
  size: name,
  min_qty: 3,
  ky_inv_qty,
})
/** The rows of each answer, by section and requested result. */
const rows: Record<string, object[]> = {
  21: [],
  22: [
    { color: '黑', size: 'M', qty: 1, actual_payamount: 100.1, bill_count: 1 },
    { color: '黑', size: 'L', qty: 1, actual_payamount: 200.2, bill_count: 1 },
  ],
  23: [{ bill_date: '2027-01-02', qty: 2, amount: 300.3, counts: 1 }],
  31: [size(21, '人民路店仓', 'M', 5), size(21, '人民路店仓', 'L', 3, ''), size(22, '滨江店仓', 'M', 0)],
}
let page: Awaited<ReturnType<typeof openPage>>
const entry = {
  picturePath: '',
  productCode: 'YM1011',
  productId: 1011,
  productName: '大衣',
  bill_date_start: new Date(2027, 0, 1).toISOString(),
  bill_date_end: new Date(2027, 0, 31, 23, 59, 59).toISOString(),
  ouId: 0,
}
const open = async (user = officeUser) =>
  (page = await openPage(
    `pages/BIreport/POSBi/biGoodsDetails/biGoodsDetails?data=${encodeURIComponent(JSON.stringify(entry))}`,
    {
      user,
      storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
      replies: {
        'RptApi/GetAll': ({ fields }: Sent) => ({
          data:
            rows[
              `${(fields.queryCondition as Sent['fields']).type}${(fields.queryCondition as Sent['fields']).return_type}`
            ] ?? [],
        }),
        'ProductManagement/Get': { brandId_BrandName: '云麦' },
        'ProductSpecManagement/GetAllSpec': [],
        'ProductPropertyManagement/GetProductPropertyList': [],
      },
    },
  ))
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('a bill with two sizes counts once, and stock is grouped by warehouse and colour or merged', async () => {
  await open()
  const asked = {
    ou_id: '3',
    bill_date_start: entry.bill_date_start,
    bill_date_end: entry.bill_date_end,
    product_id: '1011',
    area_id: '',
    type: '1',
    sumstock: '2',
    pagination: '2',
  }
  expect(page.sent('RptApi/GetAll')).toEqual(
    [1, 2].map((return_type) => ({
      apiCode: 'appproductdetails',
      skipCount: 0,
      maxResultCount: 10,
      queryCondition: { ...asked, return_type },
    })),
  )
  await page.tap('零售')
  expect(page.text()).toMatch(/期间 金额 300.30 销量 2 单数 1 /)
  await page.tap('库存')
  expect(page.sent('RptApi/GetAll').at(-1)).toMatchObject({ queryCondition: { type: '3', return_type: '1' } })
  expect(page.text()).toMatch(/可用库存 8 缺货数量 1 .*人民路店仓 库存 8 .*黑\(5\) 暂无颜色\(3\).*滨江店仓 库存 0/)
  await page.tap('合并全部仓库')
  expect(page.sent('RptApi/GetAll').at(-1)).toMatchObject({ queryCondition: { type: '3', sumstock: '1' } })
})

test('a store user sees the sales of their own shop, but no purchases and no customers', async () => {
  await open(storeUser)
  expect(page.text()).not.toMatch(/采购|批销/)
  expect(page.sent('RptApi/GetAll').map(({ queryCondition }) => (queryCondition as Sent['fields']).shop_id)).toEqual([
    '11',
    '11',
    '11',
    '11',
  ])
})
