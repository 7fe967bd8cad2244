import { afterEach, expect, test, vi } from 'vitest'
import { startScanInputs } from '@/scan'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '../../../../tests/support/openPage'
import { askOpenQuestions } from '@/pos/counter'
import { sale } from '@/pos/sale'
import { lookAfterPayments } from '@/pos/settlement'
import { answers, gold, memberShop } from '../../../../tests/support/member'
import { login, shop } from '../../../../tests/support/till'
import { plain } from '#test/backEnd'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

const own = { currencyId: 1, currencyName: '人民币' }
const dollars = { currencyId: 2, currencyName: '美元', currencySymbol: '$', fixExrateValue: 7 }
const methods = [
  { id: 901, payTypeid: 0, paymentName: '现金', ...own },
  { id: 904, payTypeid: 2, paymentName: '支付宝', ...own },
  { id: 907, payTypeid: 0, paymentName: '美元现金', ...dollars },
  { id: 911, payTypeid: 11, paymentName: '礼品卡', ...own },
  { id: 913, payTypeid: 8, paymentName: '粉丝券', ...own },
  { id: 914, payTypeid: 9, paymentName: '商场券', ...own },
]
const paid = (amount: number) => ({
  code: 0,
  trade_state: 'SUCCESS',
  out_Trade_No: 'ZF1',
  trade_Amount: amount * 100,
  trade_no: 'W1',
})
const card = {
  giftCardCode: 'LPK1',
  giftCardName: '礼品卡',
  balance: 100,
  disCount: 1,
  isPwd: false,
  isDisposable: false,
  regularSaleEnabled: false,
}

/** One piece for 100, at the payment page. */
async function pay(replies: Replies, join = () => {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: { ...login, terminalNo: 'T1' } },
    replies: {
      ...shop,
      ...memberShop,
      'PaymentManagement/GetPaymentListForPos': methods,
      'APIParameter/CheakPayFastPayDetailInfo': [],
      'SdPosOrder/GetPayOutBill': null,
      'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
      'pos/QueryGiftCard': answers([card]),
      'pos/CreateIntegralOccupy': answers({ respondCode: 'H1' }),
      'pos/ReleaseOccupy': answers(true),
      'pos/CheckOccupy': answers([]),
      'pos/UseMallCouponUsage': answers(null),
      ...replies,
    },
  })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  join()
  await page.tap('结算')
  await shows('支付宝')
}
async function payByPhone(amount: number) {
  await page.tap('支付宝')
  await page.type('支付金额', String(amount))
  await page.type('扫描或输入顾客付款码', '280001')
  await page.tap('收款')
  await shows('ZF1')
}
const payments = () =>
  (
    page.sent('SdPosOrder/Create').at(-1)!.sdPosOrderInputDto as { scPayList: { payTypeId: number; amount: number }[] }
  ).scPayList.map(({ payTypeId, amount }) => [payTypeId, amount])

test('changing the currency warns that typed cash is dropped, and keeps wallet and card payments', async () => {
  await pay({ 'Alipay/Submit': paid(40) })
  await payByPhone(40)
  await page.tap('礼品卡')
  await page.type('录入礼品卡号', 'LPK1')
  await page.tap('查询')
  await shows('非一次性卡')
  await page.type('使用金额', '25')
  await page.tap('确定', '关闭')
  await page.tap('现金', '面额', '10', '确认')
  await shows('25.00')
  await page.tap('美元', '继续收款')
  await shows('25.00')
  await page.tap('美元')
  await shows('换币种后要重新录入已收的 ¥10.00')
  await page.tap('换币种')
  // 35 yuan are left, which are 5 dollars.
  await shows('35.00')
  await page.tap('美元现金', '面额', '5', '确认', '完成收款')
  await vi.waitFor(() =>
    expect(payments()).toEqual([
      [2, 40],
      [11, 25],
      [0, 35],
    ]),
  )
})

test("a gift card's unanswered reservation is freed before the next try, which then pays", async () => {
  await pay({ 'pos/CreateIntegralOccupy': noConnection() })
  await page.tap('礼品卡')
  await page.type('录入礼品卡号', 'LPK1')
  await page.tap('查询')
  await shows('非一次性卡')
  await page.tap('确定')
  await vi.waitFor(() => expect(page.sent('pos/CreateIntegralOccupy')).toHaveLength(1))
  page.replies['pos/CreateIntegralOccupy'] = () =>
    page.sent('pos/ReleaseOccupy').length ? answers({ respondCode: 'H2' }) : refused('余额不足')
  await vi.waitFor(async () => {
    await page.tap('确定')
    expect(page.sent('pos/ReleaseOccupy')).toMatchObject([{ giftcardCode: 'LPK1', respondCodes: [] }])
  })
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[11, 100]]))
})

test.each([
  ['', answers(true)],
  [', though there was nothing to free before it came', plain({ code: 1, msg: '没有占用' })],
])("a gift card's first reservation that arrives late is freed when the sale has ended%s", async (_more, freeing) => {
  await pay({ 'pos/CreateIntegralOccupy': noConnection(), 'pos/ReleaseOccupy': freeing })
  await page.tap('礼品卡')
  await page.type('录入礼品卡号', 'LPK1')
  await page.tap('查询')
  await shows('非一次性卡')
  await page.tap('确定')
  await vi.waitFor(() => expect(page.sent('pos/CreateIntegralOccupy')).toHaveLength(1))
  page.replies['pos/CreateIntegralOccupy'] = answers({ respondCode: 'H2' })
  await vi.waitFor(async () => {
    await page.tap('确定')
    expect(page.text()).toContain('已收齐')
  })
  const freed = page.sent('pos/ReleaseOccupy').length
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[11, 100]]))
  await vi.waitFor(() => expect(page.sent('pos/ReleaseOccupy')).toHaveLength(freed + 1))
})

test("a new payment from a member's account doesn't count until the earlier reservation is freed", async () => {
  const account = { id: 912, payTypeid: 4, paymentName: '会员储值', ...own }
  let holds = 0
  await pay(
    {
      'PaymentManagement/GetPaymentListForPos': [...methods, account],
      'pos/GetMemberDeposit': answers(null, { data: [{ availableDepositAmount: 500 }] }),
      'pos/OccupyDeposit': () => plain({ data: { isSuccess: true, respondCode: `D${++holds}` } }),
      'pos/ReleaseDeposit': noConnection(),
    },
    () => Object.assign(sale, { memberDetail: { ...gold, isVerified: true } }),
  )
  const enter = async (amount: string) => {
    await page.tap('会员储值')
    await shows('500.00')
    await page.type('使用金额', amount)
    await page.tap('确定')
  }
  await enter('50')
  await vi.waitFor(() => expect(page.find('删除 会员储值')).toBeTruthy())
  await enter('60')
  await vi.waitFor(() => expect(page.sent('pos/ReleaseDeposit').length).toBeGreaterThan(0))
  await vi.waitFor(() => expect(() => page.find('删除 会员储值')).toThrow())
  expect(holds).toBe(1)
  page.replies['pos/ReleaseDeposit'] = plain(null)
  await page.tap('确定')
  await vi.waitFor(() => expect(page.find('删除 会员储值')).toBeTruthy())
  expect(page.sent('pos/ReleaseDeposit').at(-1)).toMatchObject({ reponseCode: 'D1' })
  expect(page.sent('pos/OccupyDeposit')).toMatchObject([{ occupyDeposit: 50 }, { occupyDeposit: 60 }])
})

test.each([
  ['refuses', { isSuccess: false, message: '储值余额不足' }, '储值余额不足', 0],
  ["doesn't say whether it holds the money", { isSuccess: null }, '储值余额没有占用成功', 1],
])("a member's account that %s pays nothing, and any reservation is freed before the next try", async (...of) => {
  const [, data, said, freed] = of
  await pay(
    {
      'PaymentManagement/GetPaymentListForPos': [
        ...methods,
        { id: 912, payTypeid: 4, paymentName: '会员储值', ...own },
      ],
      'pos/GetMemberDeposit': answers(null, { data: [{ availableDepositAmount: 500 }] }),
      'pos/OccupyDeposit': plain({ msg: '操作成功', data }),
      'pos/ReleaseDeposit': plain({}),
    },
    () => Object.assign(sale, { memberDetail: { ...gold, isVerified: true } }),
  )
  await page.tap('会员储值')
  await shows('500.00')
  await page.tap('确定')
  await shows(said)
  page.replies['pos/OccupyDeposit'] = () =>
    plain({ data: { isSuccess: page.sent('pos/ReleaseDeposit').length === freed, respondCode: 'D2' } })
  await page.tap('确定')
  await shows('已收齐')
})

test("a gift card's unanswered reservation is freed once the sale is paid in another way", async () => {
  await pay({ 'pos/CreateIntegralOccupy': noConnection() })
  await page.tap('礼品卡')
  await page.type('录入礼品卡号', 'LPK1')
  await page.tap('查询')
  await shows('非一次性卡')
  await page.tap('确定')
  await vi.waitFor(() => expect(page.sent('pos/CreateIntegralOccupy')).toHaveLength(1))
  await page.tap('取消', '关闭', '现金', '面额', '100', '确认', '完成收款')
  await vi.waitFor(() =>
    expect(page.sent('pos/ReleaseOccupy').at(-1)).toMatchObject({ giftcardCode: 'LPK1', respondCodes: [] }),
  )
})

test('freeing a gift card is repeated until the member system answers', async () => {
  await pay({ 'pos/ReleaseOccupy': noConnection() })
  await page.tap('礼品卡')
  await page.type('录入礼品卡号', 'LPK1')
  await page.tap('查询')
  await shows('非一次性卡')
  await page.tap('确定')
  await shows('已收齐')
  void page.stack.back()
  await page.tap('返回商品')
  const freed = () => page.sent('pos/ReleaseOccupy')
  await vi.waitFor(() => expect(freed()).toMatchObject([{ respondCodes: ['H1'] }]))
  page.replies['pos/ReleaseOccupy'] = answers(true)
  for (let look = 0; look < 2; look++) {
    askOpenQuestions()
    await vi.waitFor(() => expect(freed()).toMatchObject([{ respondCodes: ['H1'] }, { respondCodes: ['H1'] }]))
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
})

test("a wallet's empty answer leaves the payment open, and it counts once it is found", async () => {
  await pay({ 'Alipay/Submit': null })
  await page.tap('支付宝')
  await page.type('扫描或输入顾客付款码', '280001')
  await page.tap('收款')
  await shows('付款结果未知')
  await page.tap('确定')
  page.replies['Alipay/Query'] = paid(100)
  await page.type('扫描或输入商户订单号', 'ZF1')
  await page.tap('查询')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('Alipay/Submit')).toHaveLength(1)
})

const parameters = shop['BasParaConfig/GetParaByOuIdAndShopId'] as object
/** The buyer's phone waits for the password, and the cashier waits no longer. */
async function leaveWaiting(replies: Replies = {}) {
  await pay({
    ...replies,
    'Alipay/Submit': { ...paid(100), trade_state: 'WAIT_BUYER_PAY' },
    'Alipay/Query': noConnection(),
  })
  await page.tap('支付宝')
  await page.type('扫描或输入顾客付款码', '280001')
  await page.tap('收款')
  await vi.waitFor(() => page.find('不再等待'))
  await page.tap('不再等待')
  await shows('付款结果未知')
  await page.tap('确定')
}

test('an unanswered wallet payment is checked before cash replaces it, and counts if it arrived', async () => {
  await leaveWaiting()
  await page.tap('关闭', '现金')
  await shows('顾客如已付款会自动退回。确定再收一次？')
  await page.tap('取消')
  expect(page.text()).not.toContain('面额')
  page.replies['Alipay/Query'] = paid(100)
  await page.tap('现金')
  await shows('已收到支付宝 100')
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
})

test('no second payment is charged if the first one arrives while the cashier is asked about it', async () => {
  await leaveWaiting()
  await page.tap('支付宝支付')
  await page.type('扫描或输入顾客付款码', '280002')
  await page.tap('收款')
  await shows('确定再收一次？')
  page.replies['Alipay/Query'] = paid(100)
  await lookAfterPayments()
  await page.tap('再收一次')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('Alipay/Submit')).toHaveLength(1)
})

test("looking up a payment that the till has already found says so, and doesn't settle the sale", async () => {
  await leaveWaiting()
  page.replies['Alipay/Query'] = paid(100)
  await lookAfterPayments()
  await page.tap('查询')
  await shows('这笔付款已经收到')
  await page.settle()
  expect(page.text()).not.toContain('补录支付')
  expect([page.sent('SdPosOrder/Create'), page.sent('Alipay/Submit').length]).toEqual([[], 1])
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
})

test('a wallet payment that arrives after the cashier denied it and took cash is refunded', async () => {
  await leaveWaiting()
  await page.tap('关闭')
  void page.stack.back()
  await shows('顾客没付款，点“没有付款”')
  await page.tap('确定', '没有付款', '没有付款')
  page.replies['Alipay/Query'] = { ...paid(100), trade_state: 'WAIT_BUYER_PAY' }
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await shows('如已付款会自动退回')
  page.replies['Alipay/Query'] = paid(100)
  page.replies['Alipay/AbnormalRefund'] = paid(100)
  await lookAfterPayments()
  await shows('已退回顾客')
  expect(page.sent('Alipay/AbnormalRefund')).toMatchObject([{ out_Trade_No: 'ZF1', refund_Amount: 10_000 }])
})

test("a wallet payment that is found after the cashier denied it pays the sale, and isn't refunded", async () => {
  await leaveWaiting()
  await page.tap('关闭', '没有付款', '没有付款')
  page.replies['Alipay/Query'] = paid(100)
  page.replies['Alipay/AbnormalRefund'] = paid(100)
  await page.tap('支付宝', '补录支付')
  await page.type('扫描或输入商户订单号', 'ZF1')
  await page.tap('查询')
  await lookAfterPayments()
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('Alipay/AbnormalRefund')).toEqual([])
})

test("a refused order says that the wallet's payment is still in the sale", async () => {
  await pay({ 'Alipay/Submit': paid(100), 'SdPosOrder/Create': refused('上衣 当前库存不足') })
  await payByPhone(100)
  await page.tap('完成收款')
  await shows('上衣 当前库存不足')
  expect(page.text()).toContain('钱还在这一单里')
})

test('a refund counts as refused only if the wallet itself was asked', async () => {
  await pay({ 'Alipay/Submit': paid(90), 'Alipay/AbnormalRefund': refused('余额不足') })
  await payByPhone(90)
  page.replies['SdPosOrder/GetPayOutBill'] = noConnection()
  await page.tap('退款', '退款')
  await vi.waitFor(() => expect(page.sent('SdPosOrder/GetPayOutBill').length).toBeGreaterThan(0))
  page.replies['SdPosOrder/GetPayOutBill'] = null
  await page.tap('退款')
  await shows('把 ¥90.00 退回顾客的支付宝？')
  await page.tap('退款')
  await shows('余额不足')
  await page.tap('确定', '退款')
  await shows('上次退款被拒绝')
})

test("a payment that another till's order has used leaves this sale without a refund", async () => {
  await pay({ 'Alipay/Submit': paid(90), 'Alipay/AbnormalRefund': paid(90) })
  await payByPhone(90)
  page.replies['SdPosOrder/GetPayOutBill'] = 'XS9'
  await page.tap('退款', '退款')
  await shows('此商户订单号已被订单使用')
  expect(page.text()).toContain('待付金额')
  expect(page.sent('Alipay/AbnormalRefund')).toEqual([])
})

test('a scanned payment code charges the buyer, even in the form for entering payments by hand', async () => {
  await pay({
    'Alipay/Submit': paid(100),
    'BasParaConfig/GetParaByOuIdAndShopId': { ...parameters, SD0044: { paraValue: '2' } },
  })
  await page.tap('支付宝', '手工录入')
  startScanInputs()
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '280001' } }))
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('Alipay/Submit')).toMatchObject([{ auth_Code: '280001' }])
})

test.each([
  ['is the same one where the wallet gives no answer, and stays with its sale', noConnection(), 'ZF1', 0],
  ['is another one where the wallet waits, which goes back', { ...paid(100), trade_state: 'WAIT_BUYER_PAY' }, '', 1],
])('when a wallet payment is open, one that the cashier enters by hand %s', async (_case, answer, number, refunds) => {
  await leaveWaiting({ 'BasParaConfig/GetParaByOuIdAndShopId': { ...parameters, SD0044: { paraValue: '2' } } })
  page.replies['Alipay/Query'] = answer
  await page.tap('手工录入', '确定')
  await shows('已收齐')
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  // The order names the payment's number, so that nobody can pay for another sale with it.
  expect(page.sent('SdPosOrder/Create')[0].sdPosOrderInputDto).toMatchObject({ scPayList: [{ out_trade_no: number }] })
  page.replies['Alipay/Query'] = paid(100)
  page.replies['Alipay/AbnormalRefund'] = paid(100)
  await lookAfterPayments()
  await vi.waitFor(() => expect(page.sent('Alipay/AbnormalRefund')).toHaveLength(refunds))
})

test.each([
  ['the one that the cashier looks at, without an answer', [], noConnection()],
  [
    'the one that has paid',
    ['关闭', '支付宝'],
    ({ body }: Sent) => ({
      ...paid(100),
      trade_state: JSON.stringify(body).includes('ZF2') ? 'SUCCESS' : 'WAIT_BUYER_PAY',
    }),
  ],
])('when two wallet payments are open, a payment entered by hand counts as %s', async (_case, taps, answer) => {
  await leaveWaiting({ 'BasParaConfig/GetParaByOuIdAndShopId': { ...parameters, SD0044: { paraValue: '2' } } })
  page.replies['Alipay/Submit'] = { ...paid(100), out_Trade_No: 'ZF2', trade_state: 'WAIT_BUYER_PAY' }
  await page.tap('支付宝支付')
  await page.type('扫描或输入顾客付款码', '280002')
  await page.tap('收款', '再收一次', '不再等待')
  await shows('付款结果未知')
  await page.tap('确定', ...taps)
  page.replies['Alipay/Query'] = answer
  await page.tap('手工录入', '确定')
  await shows('已收齐')
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('SdPosOrder/Create')[0].sdPosOrderInputDto).toMatchObject({ scPayList: [{ out_trade_no: 'ZF2' }] })
})

test("a wallet payment that arrives while the cashier denies it pays the sale, and isn't refunded", async () => {
  await leaveWaiting()
  await page.tap('关闭', '没有付款')
  await shows('顾客手机上没有这笔付款？')
  page.replies['Alipay/Query'] = paid(100)
  page.replies['Alipay/AbnormalRefund'] = paid(100)
  await lookAfterPayments()
  await shows('已收齐')
  await page.tap('没有付款')
  await lookAfterPayments()
  await page.tap('完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('Alipay/AbnormalRefund')).toEqual([])
})

test('the till shows the excess when a wallet payment arrives while a gift card is being reserved', async () => {
  await leaveWaiting()
  await page.tap('关闭', '礼品卡', '再收一次')
  await page.type('录入礼品卡号', 'LPK1')
  await page.tap('查询')
  await shows('非一次性卡')
  let answer: (() => void) | undefined
  page.replies['pos/CreateIntegralOccupy'] = () =>
    new Promise((resolve) => (answer = () => resolve(answers({ respondCode: 'H1' }))))
  await page.tap('确定')
  await vi.waitFor(() => expect(answer).toBeDefined())
  page.replies['Alipay/Query'] = paid(100)
  await lookAfterPayments()
  answer!()
  await shows('待退金额')
  await page.tap('删除 礼品卡', '完成收款')
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  expect(page.sent('pos/ReleaseOccupy')).toMatchObject([{ respondCodes: ['H1'] }])
})

test("a payment isn't refunded when the cashier looks it up while the till is checking it", async () => {
  await leaveWaiting()
  await page.tap('关闭', '没有付款', '没有付款')
  let answer: (() => void) | undefined
  page.replies['Alipay/AbnormalRefund'] = paid(100)
  page.replies['Alipay/Query'] = () => new Promise((resolve) => (answer = () => resolve(paid(100))))
  await page.tap('支付宝', '补录支付')
  await page.type('扫描或输入商户订单号', 'ZF1')
  await page.tap('查询')
  await vi.waitFor(() => expect(answer).toBeDefined())
  page.replies['Alipay/Query'] = paid(100)
  await lookAfterPayments()
  answer!()
  await vi.waitFor(() => expect(payments()).toEqual([[2, 100]]))
  await lookAfterPayments()
  expect(page.sent('Alipay/AbnormalRefund')).toEqual([])
})

test.each([
  ['a lost answer', noConnection()],
  ['a success without a result', null],
])(
  'when a refund ends with %s, its payment no longer counts, and is followed until refunded',
  async (_case, answer) => {
    await pay({ 'Alipay/Submit': paid(90), 'Alipay/AbnormalRefund': answer, 'Alipay/Query': noConnection() })
    await payByPhone(90)
    await page.tap('退款', '退款')
    await shows('没有收到退款结果')
    await page.tap('确定')
    await shows('退款结果未知')
    await page.tap('现金', '面额', '100', '确认', '完成收款')
    await shows('正在退回顾客')
    expect(payments()).toEqual([[0, 100]])
    page.replies['Alipay/Query'] = paid(100)
    page.replies['Alipay/AbnormalRefund'] = paid(100)
    await lookAfterPayments()
    await shows('已退回顾客')
    await page.tap('知道了')
    expect(page.text()).not.toContain('已退回顾客')
  },
)

test("a refund without an answer isn't repeated if its payment has paid an order at another till", async () => {
  await pay({ 'Alipay/Submit': paid(90), 'Alipay/AbnormalRefund': noConnection(), 'Alipay/Query': noConnection() })
  await payByPhone(90)
  await page.tap('退款', '退款')
  await shows('没有收到退款结果')
  await page.tap('确定', '现金', '面额', '100', '确认', '完成收款')
  await shows('正在退回顾客')
  Object.assign(page.replies, { 'Alipay/Query': paid(100), 'SdPosOrder/GetPayOutBill': 'XS9' })
  await lookAfterPayments()
  await vi.waitFor(() => expect(page.text()).not.toContain('正在退回顾客'))
  expect(page.sent('Alipay/AbnormalRefund')).toHaveLength(1)
})

test('completing a sale twice while the next page opens makes no second, empty order', async () => {
  await pay({})
  await page.tap('现金', '面额', '100', '确认')
  vi.spyOn(page.stack, 'back').mockReturnValueOnce(new Promise(() => {}))
  await page.tap('完成收款')
  await vi.waitFor(() => expect(page.stack.back).toHaveBeenCalled())
  await page.tap('完成收款')
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(page.sent('SdPosOrder/Create')).toHaveLength(1)
})

test('no order is made with a voucher that another till has used meanwhile', async () => {
  const voucher = {
    couponCode: 'M1',
    couponId: 6,
    couponName: '商场五十',
    denomination: 50,
    usageRules: '',
    effectiveEnd: '2999-01-01',
  }
  await pay({ 'pos/MallCouponsUsedCheckInApi': answers(null, { data: [voucher] }) })
  await page.tap('商场券')
  await page.type('请录入或扫描商场券', 'M1')
  await page.tap('查询')
  await shows('券号：M1')
  await page.tap('确认')
  await shows('商场五十')
  page.replies['pos/MallCouponsUsedCheckInApi'] = answers(null, {
    data: [{ ...voucher, isEnableUse: false, msg: '商场券 M1 已使用' }],
  })
  await page.tap('现金', '面额', '50', '确认', '完成收款')
  await shows('商场券 M1 已使用')
  expect(page.sent('SdPosOrder/Create')).toEqual([])
})

test("no order is made with a fan's coupon that can't be used any more", async () => {
  const coupon = {
    couponCode: 'F1',
    couponName: '粉丝五十',
    couponTypeId: 1,
    denomination: 50,
    effectiveEnd: '2999-01-01',
  }
  await pay({ 'pos/SearchCollarCardByCode': answers(null, { data: [coupon] }) })
  await page.tap('粉丝券')
  await page.type('扫描或输入优惠券号', 'F1')
  await page.tap('确定')
  await shows('粉丝五十')
  page.replies['pos/SearchCollarCardByCode'] = answers(null, { data: null })
  await page.tap('现金', '面额', '50', '确认', '完成收款')
  await shows('优惠券 F1 已不能使用')
  expect(page.sent('SdPosOrder/Create')).toEqual([])
})

test.each([
  ['at once', true],
  ['as soon as there is a network', false],
])(
  "a return that a full disk didn't save is found %s, and its refund is shown as unconfirmed",
  async (_when, isOnline) => {
    const found = { items: [{ id: 8, billCode: 'XS8' }] }
    const line = {
      seq: 1,
      productId: 1,
      skuId: 11,
      productName: '上衣',
      retailPrice: 100,
      payPrice: 100,
      qty: -1,
      payamount: -100,
    }
    const sold = { billCode: 'XS7', billDate: '2026-12-20T10:00:00Z', extInfo: {}, detailList: [], payList: [] }
    const payment = {
      payTypeid: 2,
      paymentId: 904,
      paymentName: '支付宝',
      amount: -100,
      outTradeNo: 'ZF1',
      ofReturn: true,
    }
    const kept = {
      currentSalesType: 5,
      returnGoodsDatas: sold,
      commodityCollectionData: [{ ...line, sourceBillNo: 'XS7' }],
      POSMainTableData: { billCode: 'XS8' },
    }
    page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
      user: storeUser,
      storage: { posLogin: login, openSale: { posLogin: login, sale: kept, payments: [payment] } },
      replies: {
        ...shop,
        'PaymentManagement/GetPaymentListForPos': methods,
        // The pieces have been returned.
        'SdPosOrder/GetAppQueryOnDutyInfo': { ...sold, detailList: [{ rejQty: 1 }] },
        'SdPosOrder/AppQueryOnDuty': isOnline ? found : noConnection(),
        'SdPosOrder/UpdateRefundFailedOder': null,
      },
    })
    if (!isOnline) {
      await shows('完成退款')
      page.replies['SdPosOrder/AppQueryOnDuty'] = found
      await page.tap('完成退款')
    }
    await shows('商户订单号ZF1没有收到结果')
    await page.tap('确定')
    await shows('扫描商品开始收银')
    expect(page.text()).toContain('未确认退款 ¥100.00')
    expect(page.text()).not.toContain('退款成功')
    expect(page.sent('SdPosOrder/UpdateRefundFailedOder')).toMatchObject([{ billCode: 'XS8', isUnionPayFail: true }])
    expect([...page.sent('SdPosOrder/Create'), ...page.sent('Alipay/Refund')]).toEqual([])
  },
)
