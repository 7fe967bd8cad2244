import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openPage, refused, storeUser, type Replies } from '#test/openPage'
import './RetailDetail.vue'
import './SalesDetails.vue'

const bill = {
  id: 7,
  billCode: 'XS7',
  billDate: '2027-01-19T04:00:00Z',
  saleTypeName: '正常销售',
  employeeName: '李敏',
  memberName: '',
  mbCardCode: '',
  qty: 2,
  payamount: 120,
  actualPayamount: 100,
}
const totals = { totalCount: 1, allQty: 2, allPayamount: 120, allActualPayamount: 100 }
const replies: Replies = {
  'RetailPosOrder/QueryOnDuty': { items: [bill] },
  'RetailPosOrder/QueryOnDutyTotal': totals,
  'SdOnDutyInquiry/Get': {
    ...bill,
    payList: [
      { seq: 1, paymentName: '微信', amount: 60 },
      { seq: 2, paymentName: '现金', orgAmount: 40, amount: 30 },
    ],
    detailList: [{ id: 1, seq: 1, productName: '上衣', qty: 2, retailPrice: 60, payamount: 120 }],
  },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (more: Replies = {}) =>
  (page = await openPage('pages/Report/retailquery/index', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    replies: { ...replies, ...more },
  }))

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test("the retail query totals the shop's last seven days, and an order shows its goods and payments", async () => {
  await open()
  expect(page.sent('RetailPosOrder/QueryOnDuty')).toEqual([
    {
      RouteName: 'Retailquery',
      ouId: 3,
      OuName: '示范零售',
      shopId: 11,
      shopName: '人民路店',
      sorting: '',
      seachKey: '',
      memberCode: '',
      memberPhone: '',
      productCode: '',
      smallTicketNo: '',
      billCode: '',
      onlineOrOffline: 0,
      billDateStart: new Date(2027, 0, 14).toISOString(),
      billDateEnd: new Date(2027, 0, 20, 23, 59, 59, 999).toISOString(),
      SkipCount: 0,
      MaxResultCount: 10,
    },
  ])
  expect(page.text()).toMatch(/1 单，2 件 ¥100.00 结算金额 ¥120.00/)
  await page.tap('XS7')
  expect(page.sent('SdOnDutyInquiry/Get')).toMatchObject([{ id: '7' }])
  expect(page.text()).toMatch(/上衣.*微信 ¥60.00 现金 ¥40.00/)
})

test("retail orders aren't shown when their totals can't be loaded", async () => {
  await open({ 'RetailPosOrder/QueryOnDutyTotal': refused('合计失败') })
  expect(page.text()).toContain('合计失败')
  expect(page.text()).not.toContain('XS7')
})
