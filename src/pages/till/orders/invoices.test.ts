import { afterEach, expect, test, vi } from 'vitest'
import '@/pages/till/orders/OrderDetailsPage.vue'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'
import { storage } from '#test/storage'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

const line = (seq: number, name: string) => ({
  id: seq,
  seq,
  billCode: 'XS7',
  productId: seq,
  skuId: seq,
  productName: name,
  skuName: `${name} M`,
  saleTypeID: 4,
  qty: 1,
  rejQty: 0,
  allowRefund: true,
  retailPrice: 100,
  payPrice: 100,
  payamount: 100,
  refundPayamount: 0,
  returnType: null,
})
const sold = {
  id: 70,
  billCode: 'XS7',
  billDate: '2026-12-20T10:00:00Z',
  ouID: 3,
  shopID: 11,
  payamount: 200,
  allowRefund: true,
  extInfo: {},
  couponList: [],
  payList: [
    { seq: 1, payTypeId: 0, paymentId: 901, paymentName: '现金', amount: 200, orgAmount: 200, returnAmount: 0 },
  ],
  detailList: [line(1, '上衣'), line(2, '裤子')],
}
const details = '/pages/mobilePOS/onDutyInquiry/onDutyInquiryDetailsRouter/onDutyInquiryDetailsRouter?billCode=XS7'

const invoicedShop = (objectPlatform: number): Replies => ({
  ...shop,
  'SysSystemManagement/GetAllList': [{ systemCode: 'EI' }],
  'InvoicePlatform/GetPlatShopConfig': { platConfig: { objectPlatform } },
  'SdPosOrder/GetAppQueryOnDutyInfo': sold,
  'InvoiceReq/GetAll': { items: [] },
})

/** An order of two pieces with an invoice, of which one is to be returned. */
async function giveBackOne(objectPlatform: number, replies: Replies, ...first: string[]) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: { ...invoicedShop(objectPlatform), ...replies },
  })
  await shows('扫描商品开始收银')
  await page.stack.open(details)
  await shows('裤子')
  await page.tap(...first, '上衣 M', '退换货')
}

const issued = { id: 5, ouId: 3, billingStatus: 4, invoiceNo: 'FP5' }

test.each<[string, number, Replies]>([
  ['10', 10, { 'InvoiceReq/GetInvoicePosOrderCode': issued }],
  ['5', 5, { 'InvoiceReq/GetPosPaoShuiBaoStatus': { status: 4, reqId: 5 } }],
])(
  'an invoiced order is returned whole, and what the customer keeps is sold again (platform %s)',
  async (_name, platform, replies) => {
    await giveBackOne(platform, replies)
    await shows('当前订单已开发票需整单退换，继续退换？')
    await page.tap('整单退换')
    // The refund is for one piece. Both pieces are returned, and one of them is sold again to the customer.
    await shows('共 -1 件')
    expect(page.text().match(/裤子/g)).toHaveLength(2)
  },
)

test("an order can't be returned while its invoice is being issued, or its state is unknown", async () => {
  await giveBackOne(10, { 'InvoiceReq/GetInvoicePosOrderCode': { ...issued, billingStatus: 3 } })
  await shows('当前单据正在开票中，不允许退换')
  page.replies['InvoiceReq/GetInvoicePosOrderCode'] = refused('开票服务维护中')
  await page.tap('退换货')
  await shows('开票服务维护中')
  expect(page.text()).toContain('订单详情')
})

test("an invoice that isn't issued yet is withdrawn before the goods are returned", async () => {
  await giveBackOne(5, {
    'InvoiceReq/GetPosPaoShuiBaoStatus': { status: 3, reqId: 5 },
    'InvoiceReq/PiaoShuiBaoCancelInvoice': refused('发票已开出'),
    'InvoiceReq/CancelReqInvoice': refused('申请已关闭'),
  })
  await shows('是否撤销开票进行退货？')
  await page.tap('取消')
  expect(page.sent('InvoiceReq/PiaoShuiBaoCancelInvoice')).toEqual([])
  await page.tap('退换货', '撤销开票')
  await shows('发票已开出')
  expect(page.sent('InvoiceReq/PiaoShuiBaoCancelInvoice')).toEqual([{ reqId: '5' }])
  page.replies['InvoiceReq/GetPosPaoShuiBaoStatus'] = { status: 2, reqId: 5 }
  await page.tap('退换货')
  await shows('申请已关闭')
  page.replies['InvoiceReq/CancelReqInvoice'] = null
  await page.tap('退换货')
  await shows('共 -1 件')
  expect(page.sent('InvoiceReq/CancelReqInvoice')).toEqual([{ reqId: '5' }, { reqId: '5' }])
})

test("after the refund the order's invoice is cancelled, even if the till was closed in between", async () => {
  const wallet = { id: 906, payTypeid: 2, paymentName: '支付宝', currencyId: 1, currencyName: '人民币' }
  const payList = [
    {
      ...sold.payList[0],
      payTypeId: 2,
      paymentId: 906,
      paymentName: '支付宝',
      outTradeNo: 'ZF1',
      merchantNo: 'M1',
      subMerchantNo: 'S1',
    },
  ]
  const replies = {
    'SdPosOrder/GetAppQueryOnDutyInfo': { ...sold, payList },
    'PaymentManagement/GetPaymentListForPos': [...(shop['PaymentManagement/GetPaymentListForPos'] as object[]), wallet],
    'APIParameter/CheakPayFastPayDetailInfo': [
      { payTypeId: 2, payPlatformId: 5, merchantNo: 'M1', subMerchantNo: 'S1' },
    ],
    'Alipay/Refund': { code: 0, trade_state: 'SUCCESS' },
    'SdPosOrder/UpdateRefundFailedOder': null,
    // Some services write amounts as texts.
    'InvoiceReq/GetInvoicePosOrderCode': { ...issued, taxInclusiveAmount: '1200.00' },
    'SdPosOrder/Create': { id: 71, billCode: 'XS8' },
    'SdPosOrder/GetSourceBillNo': 'XS7',
    'InvoiceReq/BatchSendAudit': null,
  }
  await giveBackOne(10, replies)
  await page.tap('整单退换')
  await shows('共 -1 件')
  await page.tap('结算')
  await shows('完成退款')
  await page.tap('完成退款')
  await shows('原订单已申请发票，是否红冲？')
  await shows('¥1,200.00')
  expect(page.sent('Alipay/Refund')).toMatchObject([{ refund_Amount: 10000 }])
  expect(page.sent('InvoiceReq/BatchSendAudit')).toEqual([])
  const openSale = structuredClone(storage.get('openSale'))
  page.close()

  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login, openSale },
    replies: { ...invoicedShop(10), ...replies },
  })
  await shows('原订单已申请发票，是否红冲？')
  await page.tap('红冲发票')
  await shows('退款成功')
  await shows('原发票已红冲。顾客留下的商品要开票，请联系财务')
  expect(page.text()).not.toContain('退款失败')
  expect(page.sent('Alipay/Refund')).toEqual([])
  expect(page.sent('InvoiceReq/BatchSendAudit')).toEqual([{ reqIds: [{ id: 5, ouId: 3 }], status: 8 }])
})

test.each([
  ['a piece stays', ['上衣 M'], [], true],
  ['all comes back', ['上衣 M', '裤子 M'], [], false],
  ['only a gift stays', ['上衣 M'], [{ saleTypeID: 2, payamount: 0 }], false],
])(
  'the cashier is told if kept goods have no invoice after an automatic cancellation: %s',
  async (_case, back, more, hears) => {
    page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
      user: storeUser,
      storage: { posLogin: login },
      replies: {
        ...invoicedShop(7),
        'SdPosOrder/GetAppQueryOnDutyInfo': {
          ...sold,
          detailList: [line(1, '上衣'), { ...line(2, '裤子'), ...more[0] }],
        },
        'InvoiceReq/GetInvoicePosOrderCode': issued,
        'SdPosOrder/Create': { id: 71, billCode: 'XS8' },
        'SdPosOrder/GetSourceBillNo': 'XS7',
        'InvoiceReq/BatchSendAudit': null,
      },
    })
    await shows('扫描商品开始收银')
    await page.stack.open(details)
    await shows('裤子')
    await page.tap(...back, '退换货')
    await shows(`共 -${back.length} 件`)
    await page.tap('结算')
    await shows('完成退款')
    await page.tap('完成退款')
    await shows('退款成功')
    expect(page.sent('InvoiceReq/BatchSendAudit')).toHaveLength(1)
    expect(page.text().includes('顾客留下的商品要开票，请联系财务')).toBe(hears)
  },
)

test("an invoice that is already cancelled isn't cancelled again after the refund", async () => {
  await giveBackOne(10, {
    'InvoiceReq/GetInvoicePosOrderCode': { ...issued, billingStatus: 8 },
    'SdPosOrder/Create': { id: 71, billCode: 'XS8' },
    'SdPosOrder/GetSourceBillNo': 'XS7',
  })
  await shows('共 -1 件')
  await page.tap('结算')
  await shows('完成退款')
  await page.tap('完成退款')
  await shows('退款成功')
})

test("the invoice of goods once exchanged for another size isn't cancelled, but left to the office", async () => {
  const source: Record<string, string> = { XS8: 'XS7', XS7: 'XS6' }
  const replies: Replies = {
    'SdPosOrder/GetAppQueryOnDutyInfo': {
      ...sold,
      detailList: [{ ...line(1, '上衣'), saleTypeID: 19 }, line(2, '裤子')],
    },
    'InvoiceReq/GetInvoicePosOrderCode': ({ fields }: Sent) => (fields.billCode === 'XS6' ? issued : null),
    'SdPosOrder/GetBillCode': 'XS8',
    'SdPosOrder/Create': { id: 71, billCode: 'XS8' },
    'SdPosOrder/GetSourceBillNo': ({ fields }: Sent) => source[String(fields.billCode)] ?? null,
    'InvoiceReq/BatchSendAudit': null,
  }
  await giveBackOne(10, replies, '只换同款尺码')
  await shows('共 -1 件')
  await page.tap('结算')
  await shows('完成退款')
  await page.tap('完成退款')
  await shows('原订单的发票 FP5 没有红冲，请联系财务')
  expect(page.sent('InvoiceReq/BatchSendAudit')).toEqual([])
})

test("the till shows the refund when the page with the result can't be loaded", async () => {
  let asked = 0
  await giveBackOne(10, {
    'InvoiceReq/GetInvoicePosOrderCode': null,
    'SdPosOrder/Create': { id: 71, billCode: 'XS8' },
    'SdPosOrder/GetSourceBillNo': () => (asked++ ? 'XS7' : noConnection()),
  })
  await shows('共 -1 件')
  await page.tap('结算')
  await shows('完成退款')
  vi.spyOn(page.stack, 'redirect').mockResolvedValue(false)
  await page.tap('完成退款')
  await shows('扫描商品开始收银')
  expect(page.text()).toContain('退款成功 ¥100.00')
  // A failed look-up is repeated, and doesn't count as a lost red invoice.
  expect([asked, page.text().includes('核对发票')]).toEqual([2, false])
})

test('the result page shows a payment if a returned voucher was worth more than the returned goods', async () => {
  const voucher = { seq: 2, payTypeId: 9, paymentId: 914, paymentName: '商场券', balanceNumber: 'M1', returnAmount: 0 }
  await giveBackOne(10, {
    'SdPosOrder/GetAppQueryOnDutyInfo': {
      ...sold,
      isOvercharge: true,
      payList: [
        { ...sold.payList[0], amount: 50, orgAmount: 50 },
        { ...voucher, amount: 150, orgAmount: 150 },
      ],
    },
    'InvoiceReq/GetInvoicePosOrderCode': null,
    'SdPosOrder/Create': { id: 71, billCode: 'XS8' },
    'SdPosOrder/GetSourceBillNo': 'XS7',
  })
  await shows('共 -1 件')
  await page.tap('结算', '继续退款')
  await shows('待付金额')
  await page.tap('现金', '面额', '50', '确认')
  await shows('已收齐 ¥50.00')
  await page.tap('完成退款')
  await shows('支付结果 收款成功 支付金额 ¥50.00')
})

test('an invoice number that the cashier enters by hand may contain only letters and digits', async () => {
  await giveBackOne(10, {
    'InvoiceReq/GetInvoicePosOrderCode': { ...issued, billingStatus: 3 },
    'SdPosOrder/UpdateInvoiceStatus': null,
  })
  await page.tap('录入发票号码')
  await page.type('发票号码', 'FP-12')
  await page.tap('确定')
  await shows('支持英文字母、数字，不支持特殊字符')
  await page.type('发票号码', 'FP12')
  await page.tap('确定')
  await vi.waitFor(() =>
    expect(page.sent('SdPosOrder/UpdateInvoiceStatus')).toEqual([{ id: '70', invoiceCode: 'FP12' }]),
  )
  await vi.waitFor(() => expect(page.sent('SdPosOrder/GetAppQueryOnDutyInfo')).toHaveLength(2))
  // The loaded order doesn't contain the number.
  await shows('发票号码 FP12')
})
