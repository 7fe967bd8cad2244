import { afterEach, expect, test, vi } from 'vitest'
import { tillIsOpen } from '@/pos/counter'
import { cart, order, sale, saleTypes } from '@/pos/sale'
import '@/pos/counter/WhenOpen.vue'
import { startScanInputs } from '@/scan'
import { state } from '@/store'
import { answers, gold, memberShop } from '../../../../tests/support/member'
import { storage } from '#test/storage'
import { noConnection, openPage, plain, storeUser, type Replies } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'
import './BenefitsPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const coupon = (couponCode: string, denomination: number) => ({
  couponCode,
  couponId: 1,
  couponName: `${denomination} 元券`,
  couponTypeid: 1,
  denomination,
  effectiveEnd: '2999-01-01',
  isOccupied: 0,
})
const held = (respondCode: string) => answers({ isSuccess: true, respondCode, message: null })

/** The benefits of a member, who by default may use them without a proof. */
async function open(replies: Replies = {}, proof = '3') {
  const codes = [
    ['SD0012', '0'],
    ['SD0041', '1'],
    ['Member004', proof],
  ].map(([paraCode, paraValue]) => ({ paraCode, paraValue }))
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      ...memberShop,
      'BasParaConfig/GetParasByCodes': codes,
      'pos/ReleaseByGuId': answers({ isOK: true }),
      ...replies,
    },
  })
  state.PaymentManagementData = [...state.PaymentManagementData, { id: 5, payTypeid: 5 } as never]
  Object.assign(sale, { memberDetail: { ...gold, coupons: [coupon('A', 20), coupon('B', 10)] } })
  await page.stack.open('/pages/mobilePOS/memberCoupons/memberCoupons')
  await page.settle()
}
const again = async () => {
  await page.stack.open('/pages/mobilePOS/memberCoupons/memberCoupons')
  await page.settle()
}

test('changing the chosen coupons releases the former hold, and the same choice is held only once', async () => {
  let holds = 0
  await open({ 'pos/OccupyIntegralAndCoupon': () => held(`H${++holds}`) })
  await page.tap('20 元券', '确定')
  await vi.waitFor(() => expect(sale.respondCode).toBe('H1'))
  // A device that is switched off right now can still release the hold later.
  expect(storage.get('openSale')).toMatchObject({ sale: { respondCode: 'H1' } })
  await again()
  await page.tap('确定')
  expect(holds).toBe(1)
  await again()
  await page.tap('10 元券', '确定')
  await vi.waitFor(() => expect(sale.respondCode).toBe('H2'))
  expect(page.sent('pos/ReleaseByGuId')).toMatchObject([{ jRespondCode: 'H1', kRespondCode: 'H1' }])
  expect(page.sent('pos/OccupyIntegralAndCoupon').map(({ couponCodes }) => couponCodes)).toEqual([['A'], ['A', 'B']])
  expect(sale.membershipCoupon).toHaveLength(2)
})

test('a refused coupon hold changes nothing, and an unanswered one is checked before the next try', async () => {
  await open({ 'pos/OccupyIntegralAndCoupon': answers({ isSuccess: false, message: '优惠券 A 正在其他收银台使用' }) })
  await page.tap('20 元券', '确定')
  await vi.waitFor(() => expect(page.text()).toContain('正在其他收银台使用'))
  expect([sale.respondCode, sale.membershipCoupon]).toEqual(['', []])

  page.replies['pos/OccupyIntegralAndCoupon'] = noConnection()
  await page.tap('确定')
  await vi.waitFor(() => expect(page.text()).toContain('会员系统没有应答'))
  Object.assign(page.replies, {
    'pos/searchMember': answers({ ...gold, coupons: [{ ...coupon('A', 20), isOccupied: 1 }] }),
    'pos/ReleaseCouponByMember': answers({ isOK: true }),
    'pos/OccupyIntegralAndCoupon': held('H9'),
  })
  await page.tap('确定')
  await vi.waitFor(() => expect(sale.respondCode).toBe('H9'))
  expect(page.sent('pos/ReleaseCouponByMember')).toHaveLength(1)
})

test('choosing another exchange coupon asks before it clears the goods of the first one', async () => {
  await open({ 'pos/OccupyIntegralAndCoupon': held('H2') })
  const coupons = ['围巾券', '手套券'].map((couponName) => ({ ...coupon(couponName, 0), couponName, couponTypeid: 3 }))
  Object.assign(sale, {
    currentSalesType: saleTypes.forCoupon,
    fanOrMembersExchangeCoupon: coupons[0],
    memberDetail: { ...gold, coupons },
    commodityCollectionData: [{ lineId: 1, seq: 1, skuId: 11, productName: '围巾', qty: 1, payamount: 0 }],
  })
  await again()
  await page.tap('手套券', '确定')
  await vi.waitFor(() => expect(page.text()).toContain('换券会清空这'))
  await page.tap('取消')
  expect([cart().length, page.sent('pos/OccupyIntegralAndCoupon')]).toEqual([1, []])
})

test.each([
  ['only looks', '', 0],
  ['pays with points', '100', 100],
])('an exchange coupon without an owner stays in use when a member opens the benefits and %s', async (...of) => {
  const [, typed, points] = of
  await open({ 'pos/OccupyIntegralAndCoupon': held('H1') })
  const rule = { exchCashEnabled: true, integral: 100, cashAmount: 1, limitTypeid: 2, limitDown: 0, limitUp: 100 }
  Object.assign(state, {
    parameterPreservation: { ...state.parameterPreservation, SD0029: { paraValue: '1' } },
    PaymentManagementData: [...state.PaymentManagementData, { id: 6, payTypeid: 6 }],
  })
  const line = { lineId: 1, seq: 1, skuId: 11, qty: 1, saleTypeID: saleTypes.forCoupon }
  Object.assign(sale, {
    currentSalesType: saleTypes.forCoupon,
    fanOrMembersExchangeCoupon: { ...coupon('N1', 0), couponTypeid: 3 },
    memberDetail: { ...gold, integralExchtacticCash: [{ ...rule, abovePayamount: 0 }] },
    commodityCollectionData: [{ ...line, retailPrice: 129, typedPrice: 20 }],
    POSMainTableData: { ...order(), payamount: '20.00' },
  })
  await again()
  await page.tap('积分')
  if (typed) await page.type('使用积分', typed)
  await page.tap('确定')
  await vi.waitFor(() => expect(page.text()).not.toContain('已选'))
  expect([sale.currentSalesType, sale.fanOrMembersExchangeCoupon?.couponCode]).toEqual([saleTypes.forCoupon, 'N1'])
  expect([Number(sale.integralUse?.payNum ?? 0), cart()[0]?.typedPrice]).toEqual([points, 20])
})

test.each([
  ['by its number, and nobody is asked', 'b', 0],
  ['once by a code that only the member system knows', 'K1', 1],
])('a coupon that the member’s list shows is chosen %s', async (_how, code, asked) => {
  const data = { ...coupon('B', 10), couponTypeId: 1, cardCode: gold.cardCode }
  await open({ 'pos/SearchExchangeCouponCodeDetail': answers(null, { data }) })
  await page.type('扫描或输入券号', code)
  page.find('扫描或输入券号').closest('form')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => expect(page.text()).toContain('已选 1 张券'))
  expect(page.sent('pos/SearchExchangeCouponCodeDetail')).toHaveLength(asked)
})

test("the code in a member's app proves who they are, even if the till asked for another proof", async () => {
  startScanInputs()
  await open({ 'pos/OccupyIntegralAndCoupon': held('H1'), 'pos/VerifyMemberPwd': answers(true) }, '2')
  await page.tap('20 元券', '确定')
  await vi.waitFor(() => expect(page.text()).toContain('发送验证码'))
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: 'D2468' } }))
  const field = await vi.waitFor(() => page.find('请输入会员动态码') as HTMLInputElement)
  expect([field.value, document.activeElement]).toEqual(['D2468', field])
  await page.tap('确定')
  await vi.waitFor(() => expect(sale.respondCode).toBe('H1'))
  expect(page.sent('pos/VerifyMemberPwd')).toMatchObject([{ verifyCode: 'D2468', isDynamicCode: true }])
})

test("a member whose coupon is refused isn't asked for the password again", async () => {
  const refusal = answers({ isSuccess: false, message: '优惠券 A 正在其他收银台使用' })
  await open({ 'pos/OccupyIntegralAndCoupon': refusal, 'pos/VerifyMemberPwd': answers(true) }, '1')
  await page.tap('20 元券', '确定')
  await page.type('请会员输入密码', '2468')
  await page.tap('确定')
  await vi.waitFor(() => expect(page.text()).toContain('正在其他收银台使用'))
  page.replies['pos/OccupyIntegralAndCoupon'] = held('H1')
  await page.tap('20 元券', '10 元券', '确定')
  await vi.waitFor(() => expect(sale.respondCode).toBe('H1'))
  expect(page.sent('pos/VerifyMemberPwd')).toHaveLength(1)
})

test('when a promotion lowers the price, the limit for points drops, also for points already typed', async () => {
  await open()
  const rule = { exchCashEnabled: true, integral: 100, cashAmount: 1, limitTypeid: 2, limitDown: 0, limitUp: 50 }
  Object.assign(state, {
    parameterPreservation: { ...state.parameterPreservation, SD0029: { paraValue: '1' } },
    PaymentManagementData: [...state.PaymentManagementData, { id: 6, payTypeid: 6 }],
  })
  const member = { ...gold, integral: 9000, integralExchtacticCash: [{ ...rule, abovePayamount: 0 }] }
  Object.assign(sale, { memberDetail: member, POSMainTableData: { ...order(), payamount: '100.00' } })
  await page.stack.back()
  await again()
  await page.tap('积分', '最多可用 5,000')
  Object.assign(sale, { POSMainTableData: { ...order(), payamount: '80.00' } })
  await page.settle()
  expect(page.text()).toContain('最多可用 4,000')
  await page.tap('确定')
  await vi.waitFor(() => expect(page.text()).toContain('积分兑换范围不满足0-4000积分'))
})

test('a coupon whose reservation got no answer is freed once the sale is paid without it', async () => {
  await open({
    'pos/OccupyIntegralAndCoupon': noConnection(),
    'pos/ReleaseCouponByMember': answers({ isOK: true }),
    'SdPosOrder/Create': { id: 7, billCode: 'XS1' },
  })
  await page.tap('20 元券', '确定')
  await vi.waitFor(() => expect(page.text()).toContain('会员系统没有应答'))
  await page.stack.back()
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(page.text()).toContain('¥80.00'))
  await page.tap('结算', '现金', '面额', '100', '确认', '完成收款')
  await vi.waitFor(() => expect(page.sent('SdPosOrder/Create')).toHaveLength(1))
  await vi.waitFor(() => expect(page.sent('pos/ReleaseCouponByMember')).toHaveLength(1))
})

/** A member in a sale of 80, whose points of a brand can pay. */
async function openWithBrandPoints(reply: Replies[string]) {
  await open({ 'SdPosOrder/Create': { id: 7, billCode: 'XS1' }, 'pos/UpDateNLIntergral': reply })
  await page.stack.back()
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(page.text()).toContain('¥80.00'))
  Object.assign(state, {
    parameterPreservation: { ...state.parameterPreservation, SD0029: { paraValue: '1' } },
    PaymentManagementData: [...state.PaymentManagementData, { id: 6, payTypeid: 6 }],
  })
  const platformCode = 'LI-NING'
  const rule = { exchCashEnabled: true, integral: 100, cashAmount: 1, limitTypeid: 2, limitDown: 0, limitUp: 100 }
  Object.assign(sale, {
    memberDetail: {
      ...sale.memberDetail,
      integralExchtacticCash: [{ ...rule, abovePayamount: 0, tacticCode: 'T1', platformCode }],
      thirdMemberDetail: { cardCode: 'LN7', platformCode, integral: 2000 },
    },
  })
  await again()
}

test.each([
  ['refuses', plain({ code: -1, msg: '积分不足' })],
  ['doesn’t answer', noConnection()],
])("the cashier is told to check a sale's brand points when the brand's system %s", async (_how, reply) => {
  await openWithBrandPoints(reply)
  await page.tap('积分')
  await page.type('使用积分', '1000')
  await page.tap('确定')
  await page.tap('结算', '现金', '面额', '100', '确认', '完成收款')
  await vi.waitFor(() => expect(page.text()).toContain('积分可能没有核销，请在会员系统中核对 XS1'))
  expect(page.sent('pos/UpDateNLIntergral')).toMatchObject([{ nlMemberId: 'LN7', intergral: 1000 }])
})

test("refused brand points are reported even if the next customer's goods are already scanned", async () => {
  let answer = () => {}
  await openWithBrandPoints(
    () => new Promise((resolve) => (answer = () => resolve(plain({ code: -1, msg: '积分不足' })))),
  )
  Object.assign(page.replies, {
    'SdPosConfig/getInfo': { items: [{ printTicketEnabled: false }] },
    'SdPosOrder/GetOrderPrintValue': { id: 7, billCode: 'XS1', detailList: [] },
  })
  await page.tap('积分')
  await page.type('使用积分', '1000')
  await page.tap('确定')
  await page.tap('结算', '现金', '面额', '100', '确认', '完成收款')
  await vi.waitFor(() => expect(page.sent('pos/UpDateNLIntergral')).toHaveLength(1))
  // Within a second the same code counts as read twice.
  await vi.waitFor(
    async () => {
      await page.type('扫描或输入条码', '6901')
      await page.tap('查询')
      expect(page.text()).toContain('共 1 件')
    },
    { timeout: 10_000, interval: 300 },
  )
  expect(page.text()).not.toContain('收款成功')
  answer()
  await vi.waitFor(() => expect(page.text()).toContain('积分可能没有核销，请在会员系统中核对 XS1'))
})

test('a sale with a coupon but no points neither writes off brand points nor warns about them', async () => {
  await openWithBrandPoints(plain({ code: -1, msg: '没有积分' }))
  Object.assign(page.replies, {
    'pos/OccupyIntegralAndCoupon': held('H1'),
    'pos/CouponsUsedCheckBool': answers({ isEnableUse: true }),
  })
  await page.tap('20 元券', '确定')
  await page.tap('结算', '现金', '面额', '100', '确认', '完成收款')
  await vi.waitFor(() => expect(page.sent('SdPosOrder/Create')).toHaveLength(1))
  await page.settle()
  expect(page.text()).not.toContain('积分可能没有核销')
  expect(page.sent('pos/UpDateNLIntergral')).toEqual([])
})

test("after a reload the member's coupons are shown again as soon as the till has its sale", async () => {
  await open()
  const { memberDetail } = sale
  await page.stack.back()
  tillIsOpen.value = false
  Object.assign(sale, { memberDetail: null })
  await again()
  Object.assign(sale, { memberDetail })
  tillIsOpen.value = true
  await page.settle()
  expect(page.text()).toContain('20 元券')
})
