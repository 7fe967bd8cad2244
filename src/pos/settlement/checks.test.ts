import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import { plain, playBackEnd, refused, type Replies } from '../../../tests/support/backEnd'
import { saleTypes, type CartLine } from '../sale/sale'
import { creditFault } from '../payment/shoppingCredit'
import { soldOrderFault } from '../returns/beginReturn'
import { checkout } from '../sale/checkout'
import { mustBeSound, settleFault } from './checks'
import { newSizeFault, serialUseFault, shoppingBagFault } from './goodsChecks'
import { isUsed } from './collect'
import {
  orderCertificationFault,
  certificationFault,
  markRefusedCoupons,
  pointsExchangeFault,
  pointsRangeFault,
  receivableFault,
} from './memberChecks'
import { firstFault } from './firstFault'
import { missingBeforePayment } from './toPayment'
import { counterFoodInfo } from '../stock/orderingCentre'
import { storage } from '#test/storage'

const t = (_key: string, text: string, ...values: unknown[]) =>
  text.replace(/\{(\d)\}/g, (_gap, at) => String(values[Number(at)]))
const coupon = (couponCode: string, denomination = 0, more = {}) => ({
  couponCode,
  couponId: 1,
  couponName: couponCode,
  couponTypeid: 1,
  denomination,
  ...more,
})
const line = (barCode: string, qty = 1, more = {}) =>
  ({ seq: 1, skuId: 1, barCode, qty, saleTypeID: 4, sdPosOrderUniqueDto: [], ...more }) as unknown as CartLine
const parameter = (...values: string[]) => ({
  paraValue: values[0],
  paraConfigValues: values.map((paraValue) => ({ paraValue })),
})
const play = (replies: Replies) => playBackEnd({ 'CrmBillSyncLog/Create': null, ...replies })

beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale(), { memberDetail: { cardCode: 'VIP1' }, commodityCollectionData: [line('1')] })
  Object.assign(state, {
    organizationParameter: { SD0012: '0' },
    parameterPreservation: {},
    POSforCRMParameter: { reuestUrl: 'https://erp.test/pos', MembershipSystem: 1 },
  })
})

test('checks start together; the first fault in their order counts, whichever answer comes first', async () => {
  const started: string[] = []
  const check = (name: string, delay: number, fault?: string) => async () => {
    started.push(name)
    await new Promise((resolve) => setTimeout(resolve, delay))
    if (fault === 'broken') throw new Error(fault)
    return fault
  }
  const fault = firstFault(
    [check('a', 300), check('b', 400, 'second'), check('c', 0, 'third'), check('d', 50, 'broken')],
    t,
  )
  expect(started).toEqual(['a', 'b', 'c', 'd'])
  expect(await fault).toBe('second')
  await expect(firstFault([check('a', 0), check('b', 0, 'broken')], t)).rejects.toThrow('broken')
  expect(await firstFault([check('a', 0)], t)).toBeUndefined()
})

test('a return must begin again if another till has meanwhile returned goods of the same order', async () => {
  const sold = {
    billCode: 'XS1',
    detailList: [{ rejQty: 0 }, { rejQty: 0 }],
    payList: [{ amount: 100 }, { amount: 50 }],
  }
  Object.assign(sale, { currentSalesType: 5, returnGoodsDatas: sold })
  const backEnd = play({ 'SdPosOrder/GetAppQueryOnDutyInfo': sold })
  expect(await soldOrderFault(t)).toBeUndefined()
  backEnd.replies['SdPosOrder/GetAppQueryOnDutyInfo'] = { ...sold, payList: [{ amount: 0 }, { amount: 50 }] }
  expect(await soldOrderFault(t)).toContain('其他收银台退过货')
})

test.each([
  ['before anybody pays', 4, '唯一码：R1已使用过'],
  ['for a delivery, only before the order', 52, undefined],
])('a piece that was already sold is refused: %s', async (_when, currentSalesType, fault) => {
  play({
    'SdPosOrder/CheckUniqueMgt': { saleProductUniqueCode: ['R1'] },
    'ProductCombineManagement/GetCombineItemsBySkuIds': null,
  })
  const ring = line('1', 1, { sdPosOrderUniqueDto: [{ productUniqueCode: 'R1' }] })
  Object.assign(sale, { memberDetail: null, currentSalesType, commodityCollectionData: [ring] })
  expect(await settleFault(t)).toBe(fault)
  await expect(mustBeSound(t)).rejects.toThrow('唯一码：R1已使用过')
})

test('a return needs unique codes that were sold, which are checked apart from those sold now', async () => {
  const { sent } = play({ 'SdPosOrder/CheckUniqueMgt': { refundProductUniqueCode: ['R2'] } })
  const pieces = [1, -1].map((qty, at) =>
    line('1', qty, { sdPosOrderUniqueDto: [{ productUniqueCode: `R${at + 1}` }] }),
  )
  Object.assign(sale, { currentSalesType: 5, commodityCollectionData: pieces })
  expect(await serialUseFault(t)).toBe('唯一码：R2不可退货')
  expect(sent('SdPosOrder/CheckUniqueMgt')).toEqual([
    { saleProductUniqueCode: ['R1'], refundProductUniqueCode: ['R2'] },
  ])
})

test('a gift coupon that is used again after a voucher still needs its gift before the order', async () => {
  play({})
  sale.membershipCoupon = [coupon('G', 0, { isGift: true, couponName: '赠品券' })] as never
  await expect(mustBeSound(t)).rejects.toThrow('卡券赠品券,没有选择赠品')
})

test.each<[string, number[], number, number, string | undefined]>([
  ['the rest that is over is smaller than any coupon', [50, 20], 0, 60, undefined],
  ["the smaller coupon isn't needed", [50, 20], 0, 45, '会员优惠使用金额70大于应收金额45,请检查'],
  ['the smaller coupon is all that is over', [50, 20], 0, 50, '会员优惠使用金额70大于应收金额50,请检查'],
  ["the points aren't needed", [50], 5, 50, '会员优惠使用金额55大于应收金额50,请检查'],
  ['nothing is due', [20], 0, 0, '应收金额为0，不需使用积分抵现或会员优惠券结算，请检查'],
  ['nothing is used', [], 0, 0, undefined],
])('coupons and points are checked against the amount due: %s', (_case, worths, points, payamount, words) => {
  Object.assign(sale, {
    membershipCoupon: worths.map((worth) => coupon(`C${worth}`, worth)),
    integralUse: points ? { payNum: String(points * 100), amount: String(points) } : null,
  })
  sale.POSMainTableData.payamount = String(payamount)
  expect(receivableFault(t)).toBe(words)
})

test('a gift coupon needs its gift, except in a return', () => {
  sale.membershipCoupon = [coupon('G', 0, { isGift: true })] as never
  sale.POSMainTableData.payamount = '10'
  expect(receivableFault(t)).toBe('卡券G,没有选择赠品')
  sale.currentSalesType = 5
  expect(receivableFault(t)).toBeUndefined()
  Object.assign(sale, {
    currentSalesType: 4,
    commodityCollectionData: [line('1'), line('2', 1, { saleTypeID: 2, giftCouponCode: 'G' })],
  })
  expect(receivableFault(t)).toBeUndefined()
})

test('the member system checks only its own coupons, and a return marks those it refuses', async () => {
  const { sent } = play({
    'pos/CouponsUsedCheckBool': plain({
      code: 0,
      resultInfo: {
        isEnableUse: false,
        msg: '商品不可用券',
        couponUsedOutPutDto: [{ couponCodes: 'A', isEnableUse: false }],
      },
    }),
  })
  sale.membershipCoupon = [coupon('U', 5, { platformCode: 'UA' })] as never
  expect(await certificationFault(t)).toBeUndefined()
  sale.membershipCoupon = [coupon('A', 5), coupon('B', 5), coupon('U', 5, { platformCode: 'UA' })] as never
  expect(await certificationFault(t)).toBe('商品不可用券')
  expect(sent('pos/CouponsUsedCheckBool')).toMatchObject([
    { couponCodes: ['A', 'B'], skuCodes: ['1'], tacticCode: '', isCertiCardStatus: true },
  ])
  sale.currentSalesType = 5
  expect(await certificationFault(t)).toBeUndefined()
  await markRefusedCoupons()
  expect(sale.membershipCoupon.map((one) => !!one.isNotAvailable)).toEqual([true, false, false])
})

test.each([
  ['msg', '商品不可用券'],
  ['message', '商品不可用券'],
  ['', '优惠券或积分不能用于这些商品'],
])('a refusal of coupons or points counts, whichever field has its reason: "%s"', async (field, words) => {
  const answer = { isEnableUse: false, msg: '', ...(field && { [field]: words }) }
  play({ 'pos/CouponsUsedCheckBool': plain({ code: 0, resultInfo: answer }) })
  sale.membershipCoupon = [coupon('A', 5)] as never
  expect([await certificationFault(t), await orderCertificationFault(t)]).toEqual([words, words])
})

test.each([null, {}])(
  'goods for points need a clear yes from the member system, and %j is none',
  async (resultInfo) => {
    const { sent } = play({ 'pos/ProductUsedCheckBool': plain({ code: 0, resultInfo }) })
    const commodityCollectionData = [line('1', 2, { exchangeIntegral: 300 }), line('2', 1, { exchangeIntegral: '50' })]
    Object.assign(sale, { currentSalesType: saleTypes.forPoints, commodityCollectionData })
    expect(await pointsExchangeFault(t)).toBe('优惠券或积分不能用于这些商品')
    expect(sent('pos/ProductUsedCheckBool')).toMatchObject([{ useIntegral: 650 }])
  },
)

test.each<[string, unknown, boolean]>([
  ['null', null, false],
  ['an empty record', {}, false],
  ['a page without rows', { items: [], totalCount: 0 }, false],
  ['a number', 'XS1', true],
  ['an order', { billCode: 'XS1' }, true],
  ['orders', [{ billCode: 'XS1' }], true],
])('a payment counts as used by an order only if the answer contains one: %s', async (_what, found, used) => {
  play({ 'SdPosOrder/GetPayOutBill': found })
  expect(await isUsed('T1')).toBe(used)
})

test.each<[string, number, object, string | undefined]>([
  ['less than it pays', 34.99, {}, 'ZezuRovo购物金余额不足'],
  ['just enough', 35, {}, undefined],
  ['nothing, where it only goes back', 0, { ofReturn: true }, undefined],
])(
  'shopping credit must still cover its payment before the order is made: %s',
  async (_left, credit_balance, more, fault) => {
    play({ 'ZezuRovo/GetZezuRovoBlance': { errorCode: 0, inputOrOutDto: { credit_balance } } })
    const thirdMemberDetail = { cardCode: 'Z 7', platformCode: 'zezurovo' }
    Object.assign(sale, { memberDetail: { cardCode: 'VIP1', thirdMemberDetail } })
    checkout.payments = [{ payTypeid: 15, amount: 35, ...more }] as never
    expect(await creditFault(t)).toBe(fault)
    checkout.payments = []
  },
)

test('used points are checked again against the current total of the order', () => {
  Object.assign(sale, {
    integralUse: { payNum: '5000', amount: '50' },
    cashRuleForMember: { integral: 100, cashAmount: 1, limitTypeid: 2, limitDown: 10, limitUp: 50, abovePayamount: 0 },
  })
  sale.POSMainTableData.payamount = '99.5'
  expect(pointsRangeFault(t)).toBe('积分兑换范围995-4975积分之间,请调整')
  sale.POSMainTableData.payamount = '105'
  sale.cashRuleForMember!.limitUp = 33.3
  expect(pointsRangeFault(t)).toBe('积分兑换范围1050-3497积分之间,请调整')
  sale.cashRuleForMember!.abovePayamount = 1000
  expect(pointsRangeFault(t)).toBe('消费金额未满1,000.00不能使用积分')
})

test.each<[number, CartLine[], string | undefined]>([
  [4, [line('1')], 'POS销售启用购物袋判断，需录入购物袋才能结算'],
  [4, [line('BAG', 2), line('1')], '购物袋数量2大于非购物袋数量1，不可结算，请检查'],
  [4, [line('BAG'), line('1')], undefined],
  [5, [line('1')], undefined],
])('shopping bags are checked as sales type %i requires', (currentSalesType, commodityCollectionData, words) => {
  Object.assign(sale, { currentSalesType, commodityCollectionData })
  Object.assign(state, { parameterPreservation: { SD0091: parameter('1'), SD0090: parameter('BAG', 'BAG2') } })
  expect(shoppingBagFault(t)).toBe(words)
})

test('a size exchange is refused until the new size is entered', () => {
  Object.assign(sale, { currentSalesType: 19, commodityCollectionData: [line('1', -1)] })
  expect(newSizeFault(t)).toContain('请先录入要换的尺码。要退款，看订单上的“只换同款尺码”')
  sale.commodityCollectionData = [line('1', -1), line('2')]
  expect(newSizeFault(t)).toBeUndefined()
})

test('a refused coupon check is reported in the words of the service', async () => {
  play({ 'pos/CouponsUsedCheckBool': refused('会员系统维护中', 400) })
  sale.membershipCoupon = [coupon('A', 5)] as never
  await expect(certificationFault(t)).rejects.toThrow('会员系统维护中')
})

test.each([
  ['a drink that is sold', 4, {}, true],
  ['a drink in exchange for another one', 5, {}, true],
  ['hot in place of iced', 19, { takesOver: true }, true],
  ['a drink for a coupon', 110, {}, true],
  ['a drink that comes back', 5, { qty: -1 }, false],
  ['a drink that was sold before, and stays', 5, { sourceBillNo: 'XS1' }, false],
])(
  'a pickup code is asked for only if a drink is still to be served: %s, type %i',
  async (_what, currentSalesType, more, isAsked) => {
    Object.assign(sale, { currentSalesType, commodityCollectionData: [line('1', 1, more)] })
    counterFoodInfo.value = { id: 1, productRangRule: 1, mealPickupRule: 1 }
    Object.assign(state, { POSButtonPermission: { NormalSales: 1 } })
    expect(await missingBeforePayment(t, false)).toEqual(isAsked ? { enter: 'getfoodCode' } : undefined)
    expect(await missingBeforePayment(t, true)).toBeUndefined()
  },
)
