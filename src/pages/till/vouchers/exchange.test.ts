import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, plain, storeUser, type Replies, type Sent } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'
import './ExchangePage.vue'
import { memberLimit, moreFault, totalsOf } from './offer'
import './OffersPage.vue'
import './PaymentPage.vue'

let page: Awaited<ReturnType<typeof openPage>> | undefined
afterEach(() => {
  page?.close()
  page = undefined
})
const shows = (text: string) => vi.waitFor(() => expect(page!.text()).toContain(text))

const offer = (id: number, more = {}) => ({
  id,
  tacticId: 100 + id,
  couponId: id,
  couponName: `券${id}`,
  groupId: 1,
  integral: 300,
  extraAmount: 0,
  qty: 9,
  maxQty: 3,
  ...more,
})
const coupon = { couponCode: 'DH1', couponId: 1 }

/** Opens the centre above the cashier's page, and chooses an offer for 王芳. */
async function chooseVoucher(replies: Replies = {}, kept = {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login, ...kept },
    replies: {
      ...shop,
      'ModuleManagement/GetButtonPermission': { NormalSales: 1, voucherCollectionCenter: 1 },
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0012', paraValue: '0' }],
      'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/pos' },
      'CrmBillSyncLog/Create': null,
      'pos/searchMember': plain({ code: 0, msg: '', resultInfo: { coupons: [] } }),
      'SdQrFood/GetCounterFoodInfo': null,
      'CrmIntegralExchtacticManagement/SearchExchtaticCoupons': [1, 2, 3, 4, 5, 6].map((id) => offer(id)),
      'CrmIntegralExchtacticManagement/SerchExchtaticCouponBag': { items: [], totalCount: 0 },
      'CrmCouponSend/IntegralExchtacticCouponCheck': { isSuccess: true, guid: 'G1' },
      'CrmIntegralExchangeManagement/IntegralExchange': true,
      'CrmIntegralExchangeManagement/IntegralInfoReleaseByGuId': true,
      ...replies,
    },
  })
  await shows('扫描商品开始收银')
  const { otherMemberDetail } = await import('@/tillServices')
  void page.stack.open('/pages/mobilePOS/voucherCollectionCenter/index')
  await shows('添加卡券')
  otherMemberDetail.value = {
    id: 5,
    ouId: 3,
    cardCode: 'VIP1',
    memberName: '王芳',
    integral: 900,
    coupons: [],
  } as never
  await page.settle()
  await page.tap('添加卡券')
  await shows('券1')
}

test('up to five kinds of vouchers can be exchanged at once, and points alone can pay for them', async () => {
  await chooseVoucher()
  await page!.tap('券1', '券2', '券3', '券4', '券5', '券6')
  await shows('一次最多兑换5种卡券/券包')
  await page!.tap('券5', '券4', '券3', '券2', '确定（1）', '增加')
  // Somebody else is using the points.
  const check = page!.replies['CrmCouponSend/IntegralExchtacticCouponCheck']
  page!.replies['CrmCouponSend/IntegralExchtacticCouponCheck'] = { isSuccess: false, message: '可用积分不足' }
  await page!.tap('兑换')
  await shows('可用积分不足')
  page!.replies['CrmCouponSend/IntegralExchtacticCouponCheck'] = check
  await page!.tap('兑换')
  await shows('支付详情')
  await page!.tap('确认结账')
  await shows('兑换成功')
  expect(page!.sent('CrmIntegralExchangeManagement/IntegralExchange')).toMatchObject([
    { guid: 'G1', memberId: 5, memberCenterOuId: 3, coupons: [{ qty: 2, couponId: 1, tacticId: 101, integral: 300 }] },
  ])
  expect(page!.sent('CrmCouponSend/IntegralExchtacticCouponCheck').map(({ guid }) => guid)).toEqual([
    undefined,
    undefined,
    'G1',
  ])
})

test('a bag of vouchers costs the points and the money of its offer, for as many as were chosen', async () => {
  const bag = offer(8, { couponId: undefined, couponName: undefined, couponBagId: 80, extraAmount: 5 })
  await chooseVoucher({
    'CrmIntegralExchtacticManagement/SerchExchtaticCouponBag': {
      items: [{ ...bag, couponBagName: '迎新礼包' }],
      totalCount: 1,
    },
    'PaymentManagement/GetPaymentListForPos': [{ id: 901, payTypeid: 0, paymentName: '现金' }],
    'CrmIntegralExchangeManagement/ExchangeCouponBagForTacticCheck': { isSuccess: true, guid: 'G2' },
    'CrmIntegralExchangeManagement/ExchangeCouponBagForTactic': true,
  })
  await page!.tap('券包')
  await shows('迎新礼包')
  await page!.tap('迎新礼包', '确定（1）', '增加', '兑换')
  await vi.waitFor(() => page!.find('现金'))
  await page!.tap('现金', '确认结账')
  await shows('兑换成功')
  const exchanged = { memberId: 5, couponBags: [{ couponBagId: 80, tacticId: 108, qty: 2, integral: 300, amount: 5 }] }
  expect(page!.sent('CrmIntegralExchangeManagement/ExchangeCouponBagForTacticCheck')).toMatchObject([
    exchanged,
    { ...exchanged, guid: 'G2' },
  ])
  expect(page!.sent('CrmIntegralExchangeManagement/ExchangeCouponBagForTactic')).toMatchObject([
    { ...exchanged, guid: 'G2' },
  ])
})

test('points held too long stop an exchange, and an unanswered one is looked for among the coupons', async () => {
  let held = false
  const members = { coupons: [] as object[] }
  await chooseVoucher({
    'CrmCouponSend/IntegralExchtacticCouponCheck': ({ fields }: Sent) =>
      fields.guid && !held ? { isSuccess: false, msgCode: 1 } : { isSuccess: true, guid: 'G1' },
    'CrmIntegralExchangeManagement/IntegralExchange': noConnection(),
    'pos/searchMember': () => plain({ code: 0, msg: '', resultInfo: { ...members } }),
  })
  await page!.tap('券1', '确定（1）', '兑换')
  await shows('支付详情')
  await page!.tap('确认结账')
  await shows('等待时间过长，请重新结算')
  await vi.waitFor(() => expect(page!.text()).not.toContain('支付详情'))
  expect(page!.sent('CrmIntegralExchangeManagement/IntegralInfoReleaseByGuId')).toEqual([])
  held = true
  await page!.tap('兑换')
  await shows('支付详情')
  await page!.tap('确认结账')
  await shows('会员还没有收到这些卡券')
  members.coupons = [coupon]
  await page!.tap('再查一次')
  await shows('兑换成功')
  expect(page!.sent('CrmIntegralExchangeManagement/IntegralExchange')).toHaveLength(1)
})

test('a refused exchange says why, and tells the cashier to refund what was paid in cash', async () => {
  await chooseVoucher({
    'CrmIntegralExchtacticManagement/SearchExchtaticCoupons': [offer(1, { extraAmount: 5 })],
    'PaymentManagement/GetPaymentListForPos': [{ id: 901, payTypeid: 0, paymentName: '现金' }],
    'CrmIntegralExchangeManagement/IntegralExchange': plain({ success: false, message: '库存不足' }),
  })
  await page!.tap('券1', '确定（1）', '兑换')
  await vi.waitFor(() => page!.find('现金'))
  await page!.tap('现金', '确认结账')
  await shows('库存不足')
  await shows('请用现金退 5 元')
})

test('points that were held for an exchange when the app was closed are released', async () => {
  const job = { kind: 1, offers: [], member: { id: 5, cardCode: 'VIP1' }, guid: 'G0' }
  await chooseVoucher({}, { 'service:voucherExchange:111': { job, stage: 'paying', payments: [], trades: [] } })
  expect(page!.sent('CrmIntegralExchangeManagement/IntegralInfoReleaseByGuId')).toMatchObject([
    { memberId: '5', respondCode: 'G0' },
  ])
})

const t = (_key: string, text: string, ...values: unknown[]) => text.replace('{0}', String(values[0]))
test.each([
  ['the stock', { qty: 3, maxQty: 5 }, 3, '剩余库存不足', '每人限兑：5'],
  [
    'the month before the year',
    {
      qty: 50,
      maxQty: 0,
      perMaxData: [
        { cycleType: 3, perMaxQty: 12 },
        { cycleType: 2, perMaxQty: 2 },
      ],
    },
    2,
    '超过每人限兑数量',
    '每月限兑：2',
  ],
  ['ten at once', { qty: 50, maxQty: 50 }, 10, '卡券/券包每次兑换数量不能大于10个', '每人限兑：50'],
])('the number of vouchers in one exchange is limited by %s', (_what, limits, most, fault, text) => {
  expect(memberLimit(limits, t).text).toBe(text)
  expect([moreFault({ ...limits, number: most - 1 }, t), moreFault({ ...limits, number: most }, t)]).toEqual([
    undefined,
    fault,
  ])
})
test('an exchange adds up its vouchers, points and money exactly', () =>
  expect(
    totalsOf([
      { number: 3, integral: 100, extraAmount: 19.9 },
      { number: 1, integral: 0.5, extraAmount: 0.1 },
    ]),
  ).toEqual({ totalCardNumber: 4, totalIntegral: 300.5, totalMoney: 59.8 }))
