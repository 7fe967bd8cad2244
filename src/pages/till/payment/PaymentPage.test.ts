import { afterEach, expect, test, vi } from 'vitest'
import { moneyText } from '@/common'
import { sale } from '@/pos/sale'
import {
  noConnection,
  openPage,
  plain,
  refused,
  storeUser,
  type Replies,
  type Sent,
} from '../../../../tests/support/openPage'
import { scanKeys } from '../../../../tests/support/scanKeys'
import { login, shop, wallets } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

/** Sells one piece for 100. */
async function openTill(replies: Replies) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, ...replies },
    storage: { posLogin: login },
  })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算')
  await shows('现金')
}
/** Sells one piece, and pays for it with a note. */
async function payFor(replies: Replies, note = '100') {
  await openTill(replies)
  await page.tap('现金', '面额', note, '确认')
  await shows('已收齐')
  await page.tap('完成收款')
}

test("the submitted order contains the sale's goods, amounts and payments", async () => {
  await payFor({ 'SdPosOrder/Create': { id: 7, billCode: 'XS1' } })
  await shows('扫描商品开始收银')
  const [{ sdPosOrderInputDto, combineList }] = page.sent('SdPosOrder/Create') as [
    { sdPosOrderInputDto: Record<string, unknown>; combineList: unknown[] },
  ]
  expect(combineList).toEqual([])
  expect(sdPosOrderInputDto).toMatchObject({
    billCode: 'XS1',
    groupId: 1,
    ouID: 3,
    shopID: 11,
    stockID: 21,
    counterID: 111,
    cashierID: 9,
    posShiftId: 1,
    qty: 1,
    totalAmount: '100.00',
    payamount: '100.00',
    saleTypeId: 4,
    changeAmount: 0,
    detailList: [{ groupId: 1, skuId: 11, qty: 1, payamount: 100 }],
    scPayList: [{ payTypeId: 0, paymentId: 901, amount: 100, payNum: 100 }],
  })
})

test("a sale that needs a tag isn't settled without one, and its order contains the tag", async () => {
  const tags = [{ tagName: '路过' }, { tagName: '熟客' }]
  await payFor({
    'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
    // An empty group of tags isn't shown.
    'TagLibraryManagement/GetAllTag': [
      { taggroupName: '来源', tags },
      { taggroupName: '活动', tags: [] },
      { taggroupName: '渠道', tags: null },
    ],
  })
  await shows('请选择订单标签')
  await page.tap('熟客', '完成收款')
  await shows('扫描商品开始收银')
  expect(page.sent('SdPosOrder/Create')).toMatchObject([{ sdPosOrderInputDto: { tagList: [{ tagName: '熟客' }] } }])
})

test("a card without a currency and cash without a rate can pay, but cash at rate 0 isn't offered", async () => {
  const way = (
    id: number,
    payTypeid: number,
    paymentName: string,
    currencyId: number | null,
    fixExrateValue?: number | null,
  ) => ({
    ...{ id, payTypeid, paymentName, currencyId, currencyName: `货币${currencyId}` },
    ...{ currencySymbol: null, fixExrateValue },
  })
  const methods = [
    way(901, 0, '现金', 1),
    // A payment method without a currency uses the shop's own.
    way(902, 1, '银行卡', null),
    way(903, 0, '葡币', 2, null),
    way(904, 0, '欧元', 3, 0),
  ]
  await openTill({
    'CurrencyManagement/GetCurrencyByOu': { id: 1, currencyName: '人民币', symbol: null },
    'PaymentManagement/GetPaymentListForPos': methods,
    'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
  })
  await page.tap('货币2')
  expect(page.text()).not.toContain('货币3')
  expect(page.text()).not.toContain('银行卡')
  await page.tap('葡币', '面额', '50', '确认')
  await shows('50.00')
  await page.tap('人民币', '换币种', '现金')
  expect(page.text()).not.toContain('只记账')
  await page.tap('关闭', '银行卡')
  await shows('银行卡 · 只记账，不收款')
  await page.tap('确定')
  await shows('已收齐')
  await page.tap('完成收款')
  await shows('扫描商品开始收银')
  expect(page.sent('SdPosOrder/Create')).toMatchObject([
    { sdPosOrderInputDto: { scPayList: [{ payTypeId: 1, amount: 100, currencyId: 1 }] } },
  ])
})

test("pressing Enter after clicking a banknote doesn't add the note again", async () => {
  await openTill({})
  await page.tap('现金', '面额')
  const note = page.find('100')
  // A mouse click focuses the note, unless the page prevents it.
  if (note.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }))) note.focus()
  note.click()
  await scanKeys('')
  await shows('收款金额 ¥100')
  expect(page.text()).not.toContain('¥200')
})

test("amounts have the sign of the shop's own currency, for as long as its till is open", async () => {
  await openTill({
    'CurrencyManagement/GetCurrencyByOu': { id: 1, currencyName: '港币', symbol: 'HK$' },
    'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
  })
  expect(page.text()).toContain('待付金额 HK$100.00')
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await shows('收款成功 HK$100.00')
  expect(page.text()).not.toContain('¥')
  page.close()
  expect(moneyText(5)).toBe('¥5.00')
})

/** A shop that writes off amounts below its smallest coin. */
const coinsOf = (coin: number): Replies => ({
  'BasParaConfig/GetParaByOuIdAndShopId': {
    ...(shop['BasParaConfig/GetParaByOuIdAndShopId'] as object),
    SD0112: { paraValue: '1', tempPara: '' },
  },
  'CurrencyManagement/GetCurrencyByOu': { id: 1, currencyName: '人民币', symbol: '￥', faceValue: [coin] },
})

test("an amount below the shop's smallest coin is given up when the customer pays in cash", async () => {
  await payFor({ ...coinsOf(95), 'SdPosOrder/Create': { id: 7, billCode: 'XS1' } }, '95')
  await shows('扫描商品开始收银')
  expect(page.text()).toContain('收款成功 ¥95.00')
  const [{ sdPosOrderInputDto }] = page.sent('SdPosOrder/Create') as [{ sdPosOrderInputDto: object }]
  expect(sdPosOrderInputDto).toMatchObject({
    scPayList: [{ amount: 95 }, { amount: 5, invoiceAmountEnabled: false }],
    changeAmount: 0,
  })
})

test.each([
  ['in cash', 7, 1, ['现金', '确定']],
  ['by card', 7, 0, ['银行卡', '确定']],
  ['by card, but for less than a coin,', 7, 0, ['银行卡', '9', '5', '确定', '现金', '确定']],
  ['in cash', 4, 0, ['现金', '确定']],
])(
  'a payment %s at a till with printer type %i opens the cash drawer %i times',
  async (_how, printerType, times, taps) => {
    // The cash drawer is connected to the printer, which fails at once. Otherwise the next case would wait for it.
    const StartConnect = vi.fn(() => {
      throw new Error('没有连接')
    })
    const PosPrinterModule = { PrinterInit() {}, StartConnect }
    vi.stubGlobal('nativeShell', { platform: 'android', brand: 'SUNMI', plugins: { PosPrinterModule } })
    await openTill({
      ...coinsOf(10),
      'PaymentManagement/GetPaymentListForPos': [
        { id: 901, payTypeid: 0, paymentName: '现金', currencyId: 1 },
        { id: 902, payTypeid: 12, paymentName: '银行卡', currencyId: 1 },
      ],
      'SdPosConfig/getInfo': { items: [{ printerType }] },
      'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
    })
    await page.tap(...taps, '完成收款')
    await shows('收款成功')
    await page.settle()
    expect(StartConnect).toHaveBeenCalledTimes(times)
  },
)

test('a refused order keeps its payments, so it can be submitted again', async () => {
  await payFor({ 'SdPosOrder/Create': refused('上衣 当前库存不足') })
  await shows('上衣 当前库存不足')
  expect(page.text()).not.toContain('钱还在这一单里')
  await page.tap('确定')
  page.replies['SdPosOrder/Create'] = { id: 7, billCode: 'XS1' }
  await page.tap('完成收款')
  await shows('扫描商品开始收银')
  expect(
    page
      .sent('SdPosOrder/Create')
      .map(({ sdPosOrderInputDto }) => (sdPosOrderInputDto as { billCode: string }).billCode),
  ).toEqual(['XS1', 'XS1'])
})

test('the message that the till is still waiting disappears once the order is answered', async () => {
  let answer = (_reply: unknown) => {}
  await openTill({ 'SdPosOrder/Create': () => new Promise((resolve) => (answer = resolve)) })
  await page.tap('现金', '面额', '100', '确认')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await page.tap('完成收款')
  await vi.advanceTimersByTimeAsync(5000)
  await shows('仍在等待')
  answer(refused('上衣 当前库存不足'))
  await shows('上衣 当前库存不足')
  expect(page.text()).not.toContain('仍在等待')
})

test('an order that was sent twice counts as made, although its copy is refused', async () => {
  await payFor({
    'SdPosOrder/Create': refused('单号 XS1 的订单已存在'),
    'SdPosOrder/AppQueryOnDuty': ({ fields }: Sent) => ({ items: [{ id: 8, billCode: fields.billCode }] }),
  })
  await shows('扫描商品开始收银')
})

test.each([
  ['another order', { items: [{ id: 9, billCode: 'XS10' }], totalCount: 1 }],
  ['no list', { totalCount: 0, payamount: 0, qty: 0 }],
  ['nothing', null],
])(
  'an order without an answer is looked up and, with %s found, sent again only by the cashier',
  async (_case, found) => {
    await payFor({ 'SdPosOrder/Create': noConnection(), 'SdPosOrder/AppQueryOnDuty': noConnection() })
    await shows('没有收到订单结果')
    expect(page.text()).not.toContain('现金')
    page.replies['SdPosOrder/AppQueryOnDuty'] = found
    await page.tap('再查一次')
    await shows('后台没有这张订单')
    expect(page.sent('SdPosOrder/Create')).toHaveLength(1)
    // The first request was only late: the second is refused as a duplicate, and the order exists.
    page.replies['SdPosOrder/Create'] = refused('单号 XS1 的订单已存在')
    page.replies['SdPosOrder/AppQueryOnDuty'] = noConnection()
    await page.tap('重新提交')
    await shows('没有收到订单结果')
    page.replies['SdPosOrder/AppQueryOnDuty'] = ({ fields }: Sent) => ({
      items: [{ id: 8, billCode: fields.billCode }],
    })
    await page.tap('再查一次')
    await shows('扫描商品开始收银')
    // The second request holds the same order, down to its date: goods that were counted since aren't taken from the count
    // once more.
    const [first, second, ...others] = page.sent('SdPosOrder/Create')
    expect(second).toEqual(first)
    expect(others).toEqual([])
  },
)

test.each([{ code: 429, msg: '请求过于频繁' }, {}, { success: true, result: null }])(
  "a sale isn't complete if the answer contains no order: %j",
  async (answer) => {
    await payFor({ 'SdPosOrder/Create': plain(answer), 'SdPosOrder/AppQueryOnDuty': { items: [], totalCount: 0 } })
    await shows('后台没有这张订单')
  },
)

test('settling again leads back to an order without an answer, even if it is no longer on hold', async () => {
  await payFor({
    'SdPosOrder/Create': noConnection(),
    'SdPosOrder/AppQueryOnDuty': noConnection(),
    'SdPosCacheorder/Get': null,
  })
  await shows('没有收到订单结果')
  Object.assign(sale, { sdPosCacheorder: { id: 5, billCode: 'GD5' } })
  await page.stack.back()
  await page.tap('结算')
  await shows('没有收到订单结果')
})

const paid = { code: 0, trade_state: 'SUCCESS', out_Trade_No: 'ZF1', trade_Amount: 10000, trade_no: 'W1' }
/** The sale doesn't end while anything is due. */
const part = { ...paid, trade_Amount: 9000 }

/** Sells one piece for 100 and shows a code of the first wallet. */
async function payByPhone(replies: Replies, amount = 100) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: { ...login, terminalNo: 'T1' } },
    replies: {
      ...shop,
      'PaymentManagement/GetPaymentListForPos': wallets,
      'APIParameter/CheakPayFastPayDetailInfo': [],
      'SdPosOrder/GetPayOutBill': null,
      'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'FP0002', paraValue: '28,29' }],
      ...replies,
    },
  })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算')
  await shows('支付宝')
  await page.tap('支付宝')
  await page.type('支付金额', String(amount))
  await charge('280001')
}
async function charge(code: string) {
  await page.type('扫描或输入顾客付款码', code)
  await page.tap('收款')
}

test("a payment code that is scanned again after the sale isn't reported as a missing piece", async () => {
  await payByPhone({ 'Alipay/Submit': paid })
  await shows('扫描商品开始收银')
  for (const [code, missing] of [
    ['280001', false],
    ['280002', true],
  ] as const) {
    await page.type('扫描或输入条码', code)
    await page.tap('查询')
    await shows(`条码${code}不存在`)
    expect(page.text().includes('没有计入')).toBe(missing)
  }
})

test('a wallet pays the sale, and the order names its payment', async () => {
  await payByPhone({ 'Alipay/Submit': paid })
  await shows('扫描商品开始收银')
  expect(page.sent('Alipay/Submit')).toMatchObject([
    {
      payAmount: 10000,
      auth_Code: '280001',
      terminalCode: 'T1',
      billType: 'Pos_Sale',
      remark: 'POS销售订单(人民路店)',
    },
  ])
  expect(page.sent('SdPosOrder/Create')).toMatchObject([
    {
      sdPosOrderInputDto: {
        scPayList: [{ payTypeId: 2, amount: 100, out_trade_no: 'ZF1', transNo: 'W1', isUnionManual: false }],
      },
    },
  ])
  expect(page.sent('Alipay/Query')).toEqual([])
})

test("a gateway for several wallets gets the counter's own number, and the platform's part of the payment", async () => {
  const property = (propertyCode: string, propertyValueCode: string) => ({ propertyCode, propertyValueCode })
  await payByPhone({
    'PaymentManagement/GetPaymentListForPos': [{ ...wallets[0], payTypeid: 16 }, wallets[1]],
    'APIParameter/CheakPayFastPayDetailInfo': [18, 10].map((payPlatformId) => ({ payTypeId: 16, payPlatformId })),
    'ShopManagement/Get': {
      id: 11,
      shopPropertys: [
        property('UnionPayAccountAllocationSettings', 'open'),
        property('SubMerchantAccountSharing', 'M1'),
        property('StoreDistributionRatio', '95'),
      ],
    },
    'PayManagementGather/AliPayMerchant': { retcode: 'SUCCESS', termno: 'TN111' },
    'SdCounter/UpdateCounterTermno': true,
    'PayManagementGather/PaySubmit': { code: 0, amount: 10_000, out_Trade_No: 'ZF1' },
  })
  await shows('扫描商品开始收银')
  expect(page.sent('SdCounter/UpdateCounterTermno')).toEqual([{ id: 111, terminalNo: 'TN111' }])
  expect(page.sent('PayManagementGather/PaySubmit')).toMatchObject([
    {
      payAmount: 10_000,
      terminalCode: 'TN111',
      counterDeviceCode: 'T1',
      umsDivideInputDto: { subMerchantInfo: 'M1', platformRatio: '0.05' },
    },
  ])
})

test("an unanswered wallet payment isn't charged again unasked, and counts only once when found", async () => {
  await payByPhone({ 'Alipay/Submit': noConnection(), 'Alipay/Query': { ...paid, trade_Amount: 9000 } })
  await shows('付款结果未知')
  await page.tap('确定')
  await page.type('扫描或输入商户订单号', 'ZF1')
  await page.tap('查询')
  await shows('补录金额:90,不等于应收金额:100')
  page.replies['SdPosOrder/GetPayOutBill'] = 'XS0'
  await page.tap('查询')
  await shows('此商户订单号已被订单使用！')
  await page.tap('支付宝支付')
  await charge('280001')
  await shows('顾客可能已经付款。确定再收一次？')
  await page.tap('取消')
  expect(page.sent('Alipay/Submit')).toHaveLength(1)
  page.replies['SdPosOrder/GetPayOutBill'] = null
  page.replies['Alipay/Query'] = paid
  await page.tap('补录支付')
  await page.type('扫描或输入商户订单号', 'ZF1')
  await page.tap('查询')
  await shows('扫描商品开始收银')
  expect(page.sent('SdPosOrder/Create')).toMatchObject([
    { sdPosOrderInputDto: { scPayList: [{ out_trade_no: 'ZF1' }] } },
  ])
})

test("a wallet payment must be refunded before goods change, and another wallet's code is refused", async () => {
  await payByPhone({ 'Alipay/Submit': part, 'Alipay/AbnormalRefund': refused('退款金额大于付款金额') }, 90)
  await shows('ZF1')
  void page.stack.back()
  await shows('先把钱退给顾客')
  await page.tap('确定', '退款', '退款')
  await shows('退款金额大于付款金额')
  await page.tap('确定')
  page.replies['Alipay/AbnormalRefund'] = part
  await page.tap('退款', '没有退款', '退款')
  await vi.waitFor(() => expect(page.text()).not.toContain('ZF1'))
  expect(page.sent('Alipay/AbnormalRefund').at(-1)).toMatchObject({
    out_Trade_No: 'ZF1',
    refund_Amount: 9000,
    terminalCode: 'T1',
  })
  await page.tap('支付宝')
  await charge('130001')
  await shows('无法识别的付款码')
  expect(page.sent('Alipay/Submit')).toHaveLength(1)
})

test('a wallet payment that a colleague has already refunded can be removed from the sale', async () => {
  await payByPhone({ 'Alipay/Submit': part, 'Alipay/AbnormalRefund': refused('退款金额大于付款金额') }, 90)
  await shows('ZF1')
  await page.tap('退款', '退款')
  await shows('退款金额大于付款金额')
  await page.tap('确定', '退款', '已退款')
  await vi.waitFor(() => expect(page.text()).not.toContain('ZF1'))
  await shows('待付金额')
  expect(page.sent('Alipay/AbnormalRefund')).toHaveLength(1)
})
