import { afterEach, expect, test, vi } from 'vitest'
import { takesGoodsBack } from '@/pos/returns'
import { sale, saleTypes, sellAs } from '@/pos/sale'
import { sendOfficeNotes, sendWriteOffs } from '@/pos/orders'
import { startScanInputs } from '@/scan'
import { largeValues } from '@/platform/largeValues'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '../../../../tests/support/openPage'
import { plain } from '../../../../tests/support/backEnd'
import { scanKeys } from '../../../../tests/support/scanKeys'
import { answers, gold, memberShop } from '../../../../tests/support/member'
import { login, shop, wallets } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

test('a gift card needs its password, and is freed when the cashier goes back to the goods', async () => {
  const card = {
    giftCardCode: 'LPK2',
    giftCardName: '密码礼品卡',
    balance: 60,
    disCount: 1,
    isPwd: true,
    isDisposable: false,
    regularSaleEnabled: false,
  }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      ...memberShop,
      'PaymentManagement/GetPaymentListForPos': [
        ...wallets,
        { id: 911, payTypeid: 11, paymentName: '礼品卡', currencyId: 1, currencyName: '人民币' },
      ],
      'pos/QueryGiftCard': ({ fields }: Sent) =>
        fields.notCheckPwd || fields.pwd === '2468' ? answers([card]) : plain({ code: -1, msg: '礼品卡密码错误' }),
      'pos/CreateIntegralOccupy': answers({ respondCode: 'H1' }),
      'pos/ReleaseOccupy': answers(true),
    },
  })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算')
  await shows('礼品卡')
  await page.tap('礼品卡')
  await page.type('录入礼品卡号', 'LPK2')
  await page.tap('查询')
  await shows('请输入密码')
  // Otherwise the browser fills in the till's own password.
  expect(document.querySelector('[type="password"]')?.getAttribute('autocomplete')).toBe('one-time-code')
  await page.type('请输入密码', '1111')
  await page.tap('确定')
  await shows('礼品卡密码错误')
  await page.type('请输入密码', '2468')
  await page.tap('确定')
  await shows('余额')
  await page.tap('确定')
  await vi.waitFor(() =>
    expect(page.sent('pos/CreateIntegralOccupy')).toMatchObject([
      { giftcardCode: 'LPK2', amount: 60, respondCode: '' },
    ]),
  )
  expect(JSON.stringify(page.sent('CrmBillSyncLog/Create'))).not.toContain('2468')
  await page.tap('关闭')
  void page.stack.back()
  await shows('返回后要重新录入已收的 ¥60.00。')
  await page.tap('返回商品')
  await vi.waitFor(() => expect(page.sent('pos/ReleaseOccupy')).toMatchObject([{ respondCodes: ['H1'] }]))
})

test('a second gift card can be scanned while the first one is paying, and pays after it', async () => {
  startScanInputs()
  const cards = { balance: 60, disCount: 1, isPwd: false, isDisposable: false, regularSaleEnabled: false }
  let hold = () => {}
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      ...memberShop,
      'PaymentManagement/GetPaymentListForPos': [
        ...wallets,
        { id: 911, payTypeid: 11, paymentName: '礼品卡', currencyId: 1, currencyName: '人民币' },
      ],
      'pos/QueryGiftCard': ({ fields }: Sent) => answers([{ ...cards, giftCardCode: fields.giftCardCode }]),
      'pos/CreateIntegralOccupy': () =>
        new Promise((resolve) => (hold = () => resolve(answers({ respondCode: 'H1' })))),
      'pos/ReleaseOccupy': answers(true),
    },
  })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算', '礼品卡')
  scanEvent('LPK1')
  await shows('LPK1 ')
  await page.tap('确定')
  scanEvent('LPK2')
  await new Promise((resolve) => setTimeout(resolve, 100))
  hold()
  await vi.waitFor(() => expect(page.text()).toMatch(/待付金额 ¥?40.00 LPK2/))
})

const couponMethods = [
  ...wallets,
  { id: 913, payTypeid: 8, paymentName: '粉丝券', currencyId: 1, currencyName: '人民币' },
  { id: 914, payTypeid: 9, paymentName: '商场券', currencyId: 1, currencyName: '人民币' },
]
const fans = { couponId: 5, couponName: '粉丝二十', couponTypeId: 1, denomination: 20, effectiveEnd: '2999-01-01' }

/** Sells one piece for 100, in a shop that takes coupons of fans and of the mall. */
async function payWithCoupons(replies: Replies, begin = async () => {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      ...memberShop,
      'PaymentManagement/GetPaymentListForPos': couponMethods,
      'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
      'pos/WriteOffFanCoupons': answers(null),
      'pos/UseMallCouponUsage': answers(null),
      ...replies,
    },
  })
  await begin()
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await shows('共 1 件')
  await page.tap('结算')
  await shows('待付金额')
}
async function enterFanCoupon(code: string) {
  await page.tap('粉丝券')
  await page.type('扫描或输入优惠券号', code)
  await page.tap('确定')
}

const voucher = {
  couponCode: 'M1',
  couponId: 6,
  couponName: '商场五十',
  denomination: 50,
  usageRules: '',
  effectiveEnd: '2999-01-01',
}
async function enterVoucher() {
  await page.tap('商场券')
  await page.type('请录入或扫描商场券', 'M1')
  await page.tap('查询')
  await shows('券号：M1')
  await page.tap('确认')
  await shows('商场五十')
}

const scanEvent = (code: string) => window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
test.each([
  ['is scanned', scanEvent],
  ['is typed by a scanner', (code: string) => scanKeys(code)],
  ['is typed by one that ends with Tab', (code: string) => scanKeys(code, 'Tab')],
  [
    'is confirmed with Enter',
    async (code: string) => {
      await page.type('扫描或输入优惠券号', code)
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    },
  ],
])("a fan's coupon is looked up as soon as it %s", async (_how, enter) => {
  startScanInputs()
  await payWithCoupons({ 'pos/SearchCollarCardByCode': answers(null, { data: [{ ...fans, couponCode: 'FAN01' }] }) })
  await page.tap('粉丝券')
  await enter('FAN01')
  await shows('粉丝二十')
  expect(page.sent('pos/SearchCollarCardByCode')).toHaveLength(1)
})

test('the part that a coupon pays is neither asked for in cash nor shown as money received', async () => {
  await payWithCoupons({ 'pos/SearchCollarCardByCode': answers(null, { data: [{ ...fans, couponCode: 'FAN01' }] }) })
  await enterFanCoupon('FAN01')
  await shows('粉丝二十')
  await page.tap('现金', '确定')
  await shows('已收齐 ¥80.00')
  await page.tap('现金', '面额', '100', '确认', '完成收款')
  await shows('收款成功 ¥80.00 找零 ¥20.00')
  expect(page.sent('SdPosOrder/Create')).toMatchObject([{ sdPosOrderInputDto: { payamount: '100.00' } }])
})

test("an exchange without an order takes no coupons, because they wouldn't be written off", async () => {
  await payWithCoupons({}, async () => {
    sellAs(saleTypes.goodsBack, '无单退换')
    takesGoodsBack.value = false
  })
  await shows('现金')
  expect(page.text()).not.toMatch(/粉丝券|商场券/)
})

test("the cashier is told when a voucher isn't written off because another till has used it", async () => {
  await payWithCoupons({
    'pos/MallCouponsUsedCheckInApi': answers(null, { data: [voucher] }),
    'pos/UseMallCouponUsage': plain({ code: -1, msg: 'M1 已使用' }),
  })
  await enterVoucher()
  await page.tap('现金', '面额', '50', '确认', '完成收款')
  await shows('优惠券 M1 没有核销，请向顾客核实：M1 已使用')
})

test("a voucher isn't used up when a fan's coupon already pays the whole sale", async () => {
  await payWithCoupons({
    'pos/SearchCollarCardByCode': answers(null, { data: [{ ...fans, couponCode: 'F1', denomination: 100 }] }),
    'pos/MallCouponsUsedCheckInApi': answers(null, { data: [voucher] }),
  })
  await enterVoucher()
  await enterFanCoupon('F1')
  await shows('粉丝二十')
  void page.stack.back()
  await shows('返回后要重新录入已收的 ¥100.00。')
  await page.tap('继续收款', '完成收款')
  await shows('扫描商品开始收银')
  await vi.waitFor(() => expect(page.sent('pos/WriteOffFanCoupons')).toHaveLength(1))
  expect(page.sent('pos/UseMallCouponUsage')).toEqual([])
  expect(page.sent('SdPosOrder/Create')).toMatchObject([{ sdPosOrderInputDto: { couponList: [{ couponCode: 'F1' }] } }])
})

test('fan and mall coupons pay before money, are on the order and are written off with it', async () => {
  await payWithCoupons({
    'pos/SearchCollarCardByCode': answers(null, { data: [{ ...fans, couponCode: 'F1' }] }),
    'pos/MallCouponsUsedCheckInApi': answers(null, { data: [voucher] }),
    'pos/UseMallCouponUsage': noConnection(),
  })
  await enterFanCoupon('F1')
  await shows('粉丝二十')
  await enterFanCoupon('f1')
  await shows('本单已用这张券')
  await page.tap('关闭')
  await enterVoucher()
  await page.tap('现金', '面额', '50', '确认', '完成收款')
  await shows('扫描商品开始收银')
  const [{ sdPosOrderInputDto }] = page.sent('SdPosOrder/Create') as [{ sdPosOrderInputDto: object }]
  expect(sdPosOrderInputDto).toMatchObject({
    couponList: [{ couponCode: 'F1' }, { couponCode: 'M1' }],
    scPayList: [
      { payTypeId: 8, amount: 20, balanceNumber: 'F1' },
      { payTypeId: 9, amount: 50, balanceNumber: 'M1' },
      { payTypeId: 0, amount: 30 },
    ],
  })
  expect(page.sent('pos/WriteOffFanCoupons')).toMatchObject([{ couponNumbers: ['F1'], billNo: 'XS1' }])
  // The mall is told of its used voucher until it answers: otherwise somebody could pay with it again.
  const used = { couponCodes: ['M1'], billNo: 'XS1' }
  await vi.waitFor(() => expect(page.sent('pos/UseMallCouponUsage')).toMatchObject([used]))
  page.replies['pos/UseMallCouponUsage'] = answers(null)
  for (let look = 0; look < 2; look++) {
    sendWriteOffs()
    await vi.waitFor(() => expect(page.sent('pos/UseMallCouponUsage')).toMatchObject([used, used]))
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  expect(page.sent('pos/WriteOffFanCoupons')).toHaveLength(1)
})

test("a brand's fan coupon pays only once it is reserved, and is freed on going back to the goods", async () => {
  await payWithCoupons({
    'pos/SearchCollarCardByCode': answers(null, { data: [{ ...fans, couponCode: 'U1', platformCode: 'UA' }] }),
    'pos/OccupyIntegralAndCoupon': answers({ isSuccess: false, message: '券已被占用' }),
    'pos/ReleaseByGuId': answers({ isOK: true }),
  })
  await enterFanCoupon('U1')
  await shows('券已被占用')
  expect(page.text()).not.toContain('粉丝二十')
  page.replies['pos/OccupyIntegralAndCoupon'] = answers({ isSuccess: true, respondCode: 'H9' })
  await page.tap('确定')
  await shows('粉丝二十')
  expect(page.sent('pos/OccupyIntegralAndCoupon').at(-1)).toMatchObject({
    occupyIntegral: 0,
    couponCodes: [],
    uaCouponDetail: { uaCouponCodes: ['U1'] },
  })
  void page.stack.back()
  await shows('返回后要重新录入已收的 ¥20.00。')
  await page.tap('返回商品')
  await vi.waitFor(() =>
    expect(page.sent('pos/ReleaseByGuId')).toMatchObject([{ kRespondCode: 'H9', jRespondCode: '' }]),
  )
})

test('shopping credit pays whole amounts, and is booked once, after the end of the sale is saved', async () => {
  let written = (_isWritten: boolean) => {}
  const customer = { ...gold, discount: 1, thirdMemberDetail: { cardCode: 'Z 7', platformCode: 'zezurovo' } }
  const credit = {
    id: 915,
    payTypeid: 15,
    paymentName: '购物金',
    isShoppingPartUse: true,
    currencyId: 1,
    currencyName: '人民币',
  }
  await payWithCoupons({
    'PaymentManagement/GetPaymentListForPos': [...couponMethods, credit],
    'pos/searchMember': answers(customer),
    'AreaVipPriceProject/RedisAreaVipPrice': [],
    'ZezuRovo/GetZezuRovoBlance': { errorCode: 0, inputOrOutDto: { credit_balance: 35.8 } },
    'ZezuRovo/ZezuRovoShoppingGold': { errorCode: 3, errorMsg: '余额已变' },
    'SdPosOrder/UpdateRefundFailedOder': noConnection(),
    'SdPosOrder/Create'() {
      vi.spyOn(largeValues, 'save').mockReturnValueOnce(new Promise((resolve) => (written = resolve)))
      return { id: 7, billCode: 'XS1' }
    },
  })
  await page.tap('购物金')
  await shows('没有登录会员')
  void page.stack.back()
  await shows('卡号/手机号登入')
  await page.tap('卡号/手机号登入')
  await page.type('请录入会员卡号或手机号', gold.mobile)
  await page.tap('确定')
  await shows('王芳')
  await page.tap('结算')
  await shows('购物金')
  await page.tap('购物金')
  await shows('35.80')
  await page.tap('确定')
  await shows('65.00')
  await page.tap('现金', '面额', '50', '10', '5', '确认', '完成收款')
  await shows('扫描商品开始收银')
  expect(page.sent('ZezuRovo/ZezuRovoShoppingGold')).toEqual([])
  written(true)
  await shows('购物金 35.00 没有扣减')
  const note = { billCode: 'XS1', isUnionPayFail: true, remark: '购物金回退/扣减操作失败,失败原因：余额已变' }
  const notes = () => page.sent('SdPosOrder/UpdateRefundFailedOder')
  await vi.waitFor(() => expect(notes()).toMatchObject([note]))
  // The office is told until it answers, however long that takes.
  page.replies['SdPosOrder/UpdateRefundFailedOder'] = null
  for (let look = 0; look < 2; look++) {
    sendOfficeNotes()
    await vi.waitFor(() => expect(notes()).toMatchObject([note, note]))
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  expect(page.sent('ZezuRovo/ZezuRovoShoppingGold')).toMatchObject([{ customer_id: 'Z 7', value: -35 }])
})

test("a sale can't be settled before its price without the removed coupon is known", async () => {
  const balance = ({ body }: Sent) => ({
    spDellist: (body as { spDellist: object[] }).spDellist.map((line) => ({
      ...line,
      matchRule: true,
      payamount: sale.memberDiscountCoupon ? 72 : 80,
    })),
  })
  const line = {
    seq: 1,
    skuId: 11,
    qty: 1,
    productName: '上衣',
    retailPrice: 100,
    activiteId: 5,
    activiteTypeId: 1,
    isDiscountCoupon: true,
    sdPosOrderUniqueDto: [],
  }
  const coupon = { couponCode: 'Q9', couponName: '九折券', couponTypeid: 2, discount: 0.9, effectiveEnd: '2999-01-01' }
  const reserved = { memberDetail: gold, memberDiscountCoupon: coupon, respondCode: 'G1', heldBenefits: '0|Q9' }
  const openSale = { sale: { commodityCollectionData: [line], ...reserved }, payments: [], trades: [] }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login, openSale: { posLogin: login, ...openSale } },
    replies: {
      ...shop,
      ...memberShop,
      'SalesPromotion/GetActBalance': balance,
      'SalesPromotion/CheckActCounpon': null,
      'pos/CouponsUsedCheckBool': plain({ code: 0, couponUsedCheck: [] }),
      'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
      'pos/ReleaseByGuId': answers({ isOK: true }),
    },
  })
  await shows('72.00')
  await page.tap('结算')
  await shows('九折券')
  await page.tap('现金', '确定')
  await shows('已收齐')
  page.replies['SalesPromotion/GetActBalance'] = refused('活动服务忙')
  await page.tap('不使用优惠', '完成收款')
  await shows('活动服务忙')
  page.replies['SalesPromotion/GetActBalance'] = balance
  await page.tap('完成收款')
  await shows('还有 8 待收')
  expect(page.sent('SdPosOrder/Create')).toEqual([])
})
