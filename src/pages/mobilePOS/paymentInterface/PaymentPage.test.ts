import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

/** Sells one piece for 100, and hands over 100 in cash. */
async function payFor(replies: Replies) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', { user: storeUser, replies: { ...shop, ...replies }, storage: { posLogin: login } })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算')
  await shows('现金')
  await page.tap('现金', '面额', '100', '确认')
  await shows('找零')
  await page.tap('完成收款')
}

test('the order carries the sale as it was paid', async () => {
  await payFor({ 'SdPosOrder/Create': { id: 7, billCode: 'XS1' } })
  await shows('扫描商品开始收银')
  const [{ sdPosOrderInputDto, combineList }] = page.sent('SdPosOrder/Create') as [{ sdPosOrderInputDto: Record<string, unknown>; combineList: unknown[] }]
  expect(combineList).toEqual([])
  expect(sdPosOrderInputDto).toMatchObject({
    billCode: 'XS1', ouID: 3, shopID: 11, stockID: 21, counterID: 111, cashierID: 9, posShiftId: 1, qty: 1, totalAmount: '100.00', payamount: '100.00', saleTypeId: 4, changeAmount: 0,
    detailList: [{ skuId: 11, qty: 1, payamount: 100 }], scPayList: [{ payTypeId: 0, paymentId: 901, amount: 100, payNum: 100 }],
  })
})

test('a refused order leaves the money where it is, for another try', async () => {
  await payFor({ 'SdPosOrder/Create': refused('上衣 当前库存不足') })
  await shows('上衣 当前库存不足')
  await page.tap('确定')
  page.replies['SdPosOrder/Create'] = { id: 7, billCode: 'XS1' }
  await page.tap('完成收款')
  await shows('扫描商品开始收银')
  expect(page.sent('SdPosOrder/Create').map(({ sdPosOrderInputDto }) => (sdPosOrderInputDto as { billCode: string }).billCode)).toEqual(['XS1', 'XS1'])
})

test('an order without an answer is looked for, and sent again by nobody but the cashier', async () => {
  await payFor({ 'SdPosOrder/Create': noConnection(), 'SdPosOrder/AppQueryOnDuty': noConnection() })
  await shows('没有收到订单结果')
  expect(page.text()).not.toContain('现金')
  page.replies['SdPosOrder/AppQueryOnDuty'] = { items: [{ id: 9, billCode: 'XS10' }] }
  await page.tap('再查一次')
  await shows('后台没有这张订单')
  expect(page.sent('SdPosOrder/Create')).toHaveLength(1)
  // The first sending was only late: the second is refused as a double, and the order is there.
  page.replies['SdPosOrder/Create'] = refused('单号 XS1 的订单已存在')
  page.replies['SdPosOrder/AppQueryOnDuty'] = ({ fields }: Sent) => ({ items: [{ id: 8, billCode: fields.billCode }] })
  await page.tap('重新提交')
  await shows('扫描商品开始收银')
  const [first, second] = page.sent('SdPosOrder/Create')
  expect(second).toEqual(first)
})
