import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, storeUser, type Replies } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

const method = (id: number, payTypeid: number, paymentName: string) => ({
  id,
  payTypeid,
  paymentName,
  currencyId: 1,
  currencyName: '人民币',
})
const paid = { code: 0, trade_state: 'SUCCESS', out_Trade_No: 'ZF1', trade_Amount: 1250 }

/** Asks for the money of payment ZF1. */
async function askFor(replies: Replies, ...channel: string[]) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: { ...login, terminalNo: 'T1' } },
    replies: {
      ...shop,
      'ModuleManagement/GetButtonPermission': { NormalSales: 1, abnormalRefund: 1 },
      'APIParameter/CheakPayFastPayDetailInfo': [{ payTypeId: 16, payPlatformId: 19 }],
      'PaymentManagement/GetPaymentListForPos': [
        method(901, 0, '现金'),
        method(905, 3, '微信'),
        method(906, 16, '聚合支付'),
      ],
      'SdPosOrder/GetPayOutBill': null,
      'Wechat/Query': paid,
      'Wechat/AbnormalRefund': paid,
      ...replies,
    },
  })
  await page.tap('更多', '异常退款', ...channel)
  await page.type('扫描或输入商户订单号', ' ZF1 ')
  await page.tap('查询')
}

test('a payment without an order is refunded only after the cashier has seen its amount', async () => {
  await askFor({})
  await shows('把 ¥12.50 退回顾客的微信？')
  expect(page.sent('Wechat/AbnormalRefund')).toEqual([])
  await page.tap('退款')
  await shows('已退回 ¥12.50')
  expect(page.sent('Wechat/AbnormalRefund')).toMatchObject([
    { out_Trade_No: 'ZF1', refund_Amount: 1250, terminalCode: 'T1' },
  ])
})

test('a refund through the shared gateway names the wallet and the day of the payment', async () => {
  const gathered = { code: 0, amount: 1250, out_Trade_No: 'ZF1' }
  await askFor(
    { 'PayManagementGather/PayQuery': gathered, 'PayManagementGather/PayAbnormalRefund': gathered },
    '聚合支付',
  )
  await shows('把 ¥12.50 退回顾客的聚合支付？')
  await page.tap('退款')
  await shows('已退回 ¥12.50')
  expect(page.sent('PayManagementGather/PayAbnormalRefund')).toMatchObject([
    { out_Trade_No: 'ZF1', refundAmount: 1250, payTermType: 'WECHAT', origDate: expect.stringMatching(/^\d{8}$/) },
  ])
})

test.each<[string, Replies, string]>([
  ['an order has used it', { 'SdPosOrder/GetPayOutBill': 'XS7' }, '此商户订单号已被订单使用！'],
  ['nobody has paid', { 'Wechat/Query': { ...paid, trade_state: 'WAIT_BUYER_PAY' } }, '没有找到已付款的记录'],
  ['there is no network', { 'Wechat/Query': noConnection() }, '网络连接异常！'],
])('a payment is not refunded when %s', async (_case, replies, text) => {
  await askFor(replies)
  await shows(text)
  expect(page.text()).not.toContain('退回顾客的微信')
})

test("the cashier is told to check the customer's phone after a refund without an answer", async () => {
  await askFor({ 'Wechat/AbnormalRefund': noConnection() })
  await shows('把 ¥12.50 退回顾客的微信？')
  await page.tap('退款')
  await shows('没有收到退款结果，请看顾客手机是否已退款')
  expect(page.sent('Wechat/AbnormalRefund')).toHaveLength(1)
})
