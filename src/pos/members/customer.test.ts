import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Coupon, Member } from '@/members'
import { dialogs } from '@/platform'
import { state } from '@/store'
import { noConnection, playBackEnd, type Replies, type Sent } from '../../../tests/support/backEnd'
import { answers } from '../../../tests/support/member'
import { enterExchange, exchangeCoupon } from '../coupons/exchangeCoupon'
import { findFanCoupon } from '../coupons/outsideCoupons'
import { changeCart, collectionData, removeLine } from '../cart/cart'
import { employeesOf } from '../counter/employees'
import { deliverTo, newConsignee } from '../delivery/consignee'
import type { FoundGoods } from '../goods/findGoods'
import { enterGoods } from '../goods/enterGoods'
import { newLine } from '../cart/newLine'
import { type Goods } from '../stock/listedGoods'
import { OrderCollectionSaleType } from '../orders/holds'
import { applyBenefits } from './applyBenefits'
import { isStillReserved } from './benefits'
import {
  bringMember,
  memberPricesKnown,
  refreshMember,
  removeMembers,
  returnAssociateCardMember,
  searchMemberInfo,
} from './member'
import { followGiftCards, sellAtRegularPrice } from '../payment/balances'
import { mustBeSound } from '../settlement/checks'
import { checkout } from '../sale/checkout'
import { salesPromotionCalculation } from '../promotions/repricing'
import { selectWholeOrderActivity } from '../promotions/wholeOrder'
import { noteOnOrder } from '../sale/change'
import { invoiceWish, setInvoiceWish, type InvoiceWish } from '../sale/invoiceWish'
import { memberOfSoldOrder } from '../returns/member'
import { clearSale } from './clearSale'
import { cart, order, saleTypes, salesman, type CartLine } from '../sale/sale'
import { newSale, sale } from '../sale/state'

const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
const t = (_key: string, text: string) => text
const shirt: Goods = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }
const member = (cardCode: string, mobile: string) =>
  ({ id: 1, cardCode, mobile, memberName: cardCode, discount: 0.8, integral: 0, coupons: [] }) as unknown as Member
const [anna, berta] = [member('VIP1', '13800138001'), member('VIP2', '13800138002')]
const invoice = { purchaserName: '华美服饰', purchaserMobile: anna.mobile } as InvoiceWish
const home = { ...newConsignee(), contactPerson: '王芳', completeAddress: '人民路 1 号' }

const play = (replies: Replies = {}) =>
  playBackEnd({
    'CrmBillSyncLog/Create': null,
    'pos/ReleaseByGuId': answers({ isOK: true }),
    'AreaVipPriceProject/RedisAreaVipPrice': [{ skuId: 11, areaVipPrice: 70 }],
    ...replies,
  })

beforeEach(() => {
  Object.assign(sale, newSale())
  Object.assign(state, {
    posLogin: { organizationID: 3, shopID: 11 },
    organizationParameter: { SD0012: '0', SD0041: '1' },
    parameterPreservation: { SD0027: parameter('2'), SD0028: parameter('2') },
    salesman: { id: 7, employeeName: '李敏' },
    POSforCRMParameter: { reuestUrl: 'https://erp.test/pos' },
  })
  checkout.payments = []
  play()
})
afterEach(() => {
  vi.restoreAllMocks()
})

test("removing the last line clears the order's data, but leaves it on hold and keeps the member's address", async () => {
  await returnAssociateCardMember(anna)
  const line = collectionData(newLine(shirt))
  Object.assign(sale, { sdPosCacheorder: { id: 9, billCode: 'XS9' }, mayBeOnHold: true })
  Object.assign(order(), { id: 9, billCode: 'XS9' })
  noteOnOrder({ smallTicketNo: 'A17' })
  setInvoiceWish(invoice)
  deliverTo(home)
  removeLine(line)
  expect(order()).toMatchObject({ id: undefined, billCode: '', smallTicketNo: '' })
  expect([sale.sdPosCacheorder, invoiceWish()]).toEqual([null, null])
  expect([sale.memberDetail?.cardCode, salesman()?.id]).toEqual(['VIP1', 7])
  const consigneeWithoutGoods = () => {
    removeLine(collectionData(newLine(shirt)))
    return sale.sdPosCacheorderConsignees.consignee
  }
  expect(consigneeWithoutGoods()).toBe('王芳')
  deliverTo({ ...home, delivery: 2, selfShop: 12 })
  expect(consigneeWithoutGoods()).toBe('')
  deliverTo(home)
  removeMembers()
  expect(sale.sdPosCacheorderConsignees.consignee).toBe('')
  deliverTo(home)
  expect(consigneeWithoutGoods()).toBe('')
})

test("a new member doesn't get the last one's delivery address, and the invoice gets their phone", async () => {
  await returnAssociateCardMember(anna)
  setInvoiceWish(invoice)
  deliverTo(home)
  // The same member again, who only has more points by now.
  await returnAssociateCardMember({ ...anna, integral: 5 })
  expect(sale.sdPosCacheorderConsignees.consignee).toBe('王芳')
  await returnAssociateCardMember(berta)
  expect([sale.sdPosCacheorderConsignees.consignee, invoiceWish()]).toEqual([
    '',
    { ...invoice, purchaserMobile: berta.mobile },
  ])
  removeMembers()
  expect(invoiceWish()?.purchaserMobile).toBe('')
})

test("a member's late price is waited for, and doesn't bring the member into the next sale", async () => {
  const asked: ((rows: object[]) => void)[] = []
  const late = () => new Promise<object[]>((resolve) => asked.push(resolve))
  const answer = async () => {
    await vi.waitFor(() => expect(asked).toHaveLength(1))
    asked.pop()!([{ skuId: 11, areaVipPrice: 70 }])
  }
  await returnAssociateCardMember(anna)
  play({ 'AreaVipPriceProject/RedisAreaVipPrice': late })
  // Looked up before the member joined.
  const found: FoundGoods = { goods: shirt, isPositivePrice: false }
  enterGoods(found, t)
  const known = memberPricesKnown()
  await answer()
  await known
  expect(order().payamount).toBe('70.00')

  changeCart(() => [])
  enterGoods(found, t)
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  clearSale()
  await answer()
  await new Promise((resolve) => setTimeout(resolve))
  expect(sale.memberDetail).toBeNull()
})

test.each<[string, Partial<FoundGoods>, string]>([
  [
    'the card was shown first',
    { memberPrices: { cardCode: 'VIP1', rows: new Map([[11, { skuId: 11, areaVipPrice: 70 }]]) } },
    '-70.00',
  ],
  ['the card came while the goods were looked up', {}, '-70.00'],
  ['the goods have one price for all', { isPositivePrice: true }, '-100.00'],
])("goods that a member returns without an order are worth the member's price: %s", async (_case, known, worth) => {
  sale.currentSalesType = saleTypes.goodsBack
  await returnAssociateCardMember(anna)
  enterGoods({ goods: shirt, isPositivePrice: false, ...known }, t)
  await memberPricesKnown()
  expect(order().payamount).toBe(worth)
})

test.each([
  ['whose goods lay there already', 'before', 'VIP1'],
  ['who has no goods there', 'never', undefined],
  ['who was looked up while the next customer’s first piece came in', 'meanwhile', undefined],
])('a member who bought vouchers joins only a sale with their own goods: one %s', async (_who, when, joins) => {
  const put = () => void collectionData(newLine(shirt) as CartLine)
  if (when === 'before') put()
  play({
    'pos/searchMember'() {
      if (when === 'meanwhile') put()
      return answers(anna)
    },
  })
  await bringMember(anna.cardCode)
  expect(sale.memberDetail?.cardCode).toBe(joins)
})

test("goods get their prices back when a gift card for regular prices isn't used after all", () => {
  collectionData({ ...newLine(shirt), discount: 0.8, backupsDiscount: 0.8 })
  collectionData({ ...newLine({ ...shirt, skuId: 12 }), typedPrice: 90, isUpdatePrice: true })
  const card = { giftCardCode: 'L1' } as never
  sellAtRegularPrice(card)
  expect(cart().map(({ payamount }) => payamount)).toEqual([100, 100])
  // The gift card pays: nothing changes.
  checkout.payments = [{ balanceNumber: 'L1', amount: 10 } as never]
  followGiftCards()
  expect(order().payamount).toBe('200.00')
  checkout.payments = []
  followGiftCards()
  expect(cart().map(({ payamount, typedPrice }) => [payamount, typedPrice])).toEqual([
    [80, undefined],
    [90, 90],
  ])
})

const held = {
  id: 9,
  billCode: 'XS9',
  employeeID: 7,
  mbCardCode: 'VIP1',
  mcJointGiftActId: 70,
  mcJointGiftActName: '停车券',
  invoicedataModel: invoice,
  detailList: [{ ...newLine(shirt), seq: 1, qty: 6, payamount: 540, payPrice: 90 }],
}

test('an order resumes from hold complete, and a promotion for the whole order can still apply', async () => {
  /** 50 less, whatever the goods cost before. */
  const balance = ({ body }: Sent) => ({
    spDellist: (body as { spDellist: CartLine[] }).spDellist.map((line) => ({
      ...line,
      matchRule: true,
      payamount: line.retailPrice * line.qty - 50,
    })),
  })
  // Some services return the joint gift under the name that it was sent with.
  const { mcJointGiftActId: activityId, mcJointGiftActName: activityName, ...rest } = held
  let told: object
  play({
    'SdPosCacheorder/Get': () => told,
    'pos/searchMember': answers(anna),
    'SalesPromotion/GetActBalance': balance,
  })
  for (told of [{ ...rest, activityId, activityName }, held]) {
    await OrderCollectionSaleType(held as never)
    expect([order().payamount, order().activityName, order().activityId]).toEqual(['540.00', '停车券', 70])
  }
  expect([invoiceWish(), sale.memberDetail?.cardCode]).toEqual([invoice, 'VIP1'])
  // Goods held at a special price don't take part in the promotion; goods at their usual price do.
  const [line] = held.detailList
  for (const [payamount, is] of [
    [540, 540],
    [600, 550],
  ]) {
    told = { ...held, detailList: [{ ...line, payamount, payPrice: payamount / 6 }] }
    await OrderCollectionSaleType(held as never)
    selectWholeOrderActivity({ activityId: 601, activityTypeId: 2, activityCode: '', activityName: '满减' })
    await salesPromotionCalculation()
    expect(cart()[0]).toMatchObject({ payamount: is, retailPrice: 100 })
  }
})

test("with SD0116 an order on hold keeps its salesperson, even if the till doesn't offer them", async () => {
  state.organizationParameter = { SD0012: '0', SD0116: '1' }
  const ofShop = [{ id: 7, employeeName: '李敏' }]
  play({
    'SdPosCacheorder/Get': { ...held, employeeID: 8, mbCardCode: '' },
    'EmployeeManagement/GetAllListForSelect': ({ fields }: Sent) =>
      fields.shopEmployeeType ? ofShop : [...ofShop, { id: 8, employeeName: '张伟' }],
  })
  expect(await employeesOf(8, { ouId: 3, shopId: 11 })).toEqual(ofShop)
  await OrderCollectionSaleType({ ...held, employeeID: 8 } as never)
  expect(salesman()?.employeeName).toBe('张伟')
})

test("an order that was held or sold with a brand's coupons is opened with the last of them", async () => {
  const coupon = (couponCode: string, mbBrandPlatformCode = 'UA') => ({
    couponCode,
    mbBrandPlatformCode,
    couponSourceType: 1,
    crmCardCode: 'K1',
    tmpCheckCode: 'G1',
  })
  const dtos = [coupon('U1'), coupon('U2'), coupon('A1', 'ADI')]
  const { sent } = play({
    'SdPosCacheorder/Get': { ...held, sdPosCacheorderCouponDtos: dtos },
    'pos/searchMember': answers(anna),
    'pos/SearchCollarCardByCode': answers(null, { data: [{ couponCode: 'U2', couponTypeId: 3 }] }),
  })
  await OrderCollectionSaleType(held as never)
  expect(sale.fanOrMembersExchangeCoupon).toMatchObject({ couponCode: 'U2', couponTypeid: 3, platformCode: 'UA' })
  // For a sold order, the coupon is requested with the customer's card, whatever its `couponSourceType`.
  const sold = { billCode: 'XS1', mbCardCode: 'VIP1', couponList: [{ ...coupon('U2'), couponSourceType: 2 }] }
  await memberOfSoldOrder(sold as never, (_key, text) => text)
  const key = { couponCode: 'U2', couponKeycode: 'K1', guid: 'G1' }
  expect(sent('pos/SearchCollarCardByCode')).toMatchObject([
    { couponNumbers: ['U2'], memberCardCode: '', isSelfCheck: false, couponKeyList: [key] },
    { couponNumbers: ['U2'], memberCardCode: 'VIP1', isSelfCheck: true, couponKeyList: [key] },
  ])
})

test("an order resumed from hold isn't paid with the last customer's coupons or points", async () => {
  const coupon = { couponCode: 'A', couponTypeid: 1, denomination: 50 }
  Object.assign(sale, {
    memberDetail: { ...anna, cardCode: 'VIP2' },
    membershipCoupon: [coupon],
    integralUse: { amount: 5 },
  })
  play({ 'SdPosCacheorder/Get': held, 'pos/searchMember': answers(anna) })
  await OrderCollectionSaleType(held as never)
  expect([sale.memberDetail?.cardCode, sale.membershipCoupon, sale.integralUse]).toEqual(['VIP1', [], null])
})

test("an order on hold doesn't resume while its member can't be looked up", async () => {
  collectionData(newLine(shirt))
  play({ 'SdPosCacheorder/Get': held, 'pos/searchMember': noConnection() })
  await expect(OrderCollectionSaleType(held as never)).rejects.toThrow()
  expect([cart().length, sale.sdPosCacheorder]).toEqual([1, null])
})

test("a member's exchange coupon is freed when another one replaces it", async () => {
  const { sent } = play({
    'pos/OccupyIntegralAndCoupon': answers({ isSuccess: true, respondCode: 'H1' }),
    'pos/SearchExchangeCouponCodeDetail': answers(null, { data: { couponCode: 'B', couponTypeId: 3 } }),
  })
  const own = { couponCode: 'A', couponTypeid: 3 }
  Object.assign(sale, { currentSalesType: 110, memberDetail: { ...anna, coupons: [own] } })
  await enterExchange('A', t)
  expect([sale.respondCode, sale.fanOrMembersExchangeCoupon?.couponCode]).toEqual(['H1', 'A'])
  await enterExchange('B', t)
  expect([sale.respondCode, sale.fanOrMembersExchangeCoupon?.couponCode]).toEqual(['', 'B'])
  await vi.waitFor(() => expect(sent('pos/ReleaseByGuId')).toMatchObject([{ kRespondCode: 'H1' }]))
})

test('another exchange coupon clears the goods of the first one only if the cashier agrees', async () => {
  play({
    'pos/OccupyIntegralAndCoupon': answers({ isSuccess: true, respondCode: 'H1' }),
    'pos/SearchExchangeCouponCodeDetail': ({ fields }: Sent) =>
      answers(null, { data: fields.couponCode === 'B' ? { couponCode: 'B', couponTypeId: 3 } : null }),
  })
  const coupons = ['A', 'C'].map((couponCode) => ({ couponCode, couponTypeid: 3 }) as Coupon)
  Object.assign(sale, { currentSalesType: saleTypes.forCoupon, memberDetail: { ...anna, coupons } })
  const asked = vi.spyOn(dialogs, 'destroy').mockResolvedValue(false)
  await enterExchange('C', t)
  await enterExchange('A', t)
  collectionData(newLine(shirt))
  // Not replaced by the same coupon, by points beside it, or by a barcode that was typed there.
  await enterExchange('A', t)
  await applyBenefits({ coupons: [coupons[0]], points: 100, rule: null }, { coupons, brandCoupons: [] }, t)
  expect(await enterExchange('6901', t)).toContain('不是兑换券')
  expect([asked.mock.calls.length, cart().length]).toEqual([0, 1])
  for (const code of ['B', 'C']) await enterExchange(code, t)
  expect([asked.mock.calls.length, cart().length, exchangeCoupon()?.couponCode]).toEqual([2, 1, 'A'])
  asked.mockResolvedValue(true)
  await enterExchange('C', t)
  expect([cart().length, exchangeCoupon()?.couponCode]).toEqual([0, 'C'])
})

test('an exchange coupon without an owner stays when a member joins, but not for the next one', async () => {
  play({ 'pos/SearchExchangeCouponCodeDetail': answers(null, { data: { couponCode: 'B', couponTypeId: 3 } }) })
  sale.currentSalesType = saleTypes.forCoupon
  await enterExchange('B', t)
  collectionData({ ...newLine(shirt), saleTypeID: saleTypes.forCoupon, typedPrice: 20 })
  await returnAssociateCardMember(anna)
  expect([exchangeCoupon()?.couponCode, cart()[0].payamount]).toEqual(['B', 20])
  // The coupon isn't passed on to another member.
  await returnAssociateCardMember(berta)
  expect(exchangeCoupon()).toBeNull()
})

test("goods taken for a member's exchange coupon are sold as usual once the member is removed", async () => {
  play({ 'pos/OccupyIntegralAndCoupon': answers({ isSuccess: true, respondCode: 'H1' }) })
  const own = { couponCode: 'A', couponTypeid: 3 }
  Object.assign(sale, { currentSalesType: saleTypes.forCoupon, memberDetail: { ...anna, coupons: [own] } })
  await enterExchange('A', t)
  collectionData(newLine(shirt))
  removeMembers()
  expect(sale).toMatchObject({ currentSalesType: saleTypes.normal, fanOrMembersExchangeCoupon: null })
})

test('points are reserved anew for a smaller cart, because an order uses up all that is reserved', async () => {
  Object.assign(sale, { memberDetail: anna, respondCode: 'H1', heldBenefits: '1000' })
  expect(await isStillReserved()).toBe(false)
  // A coupon that makes goods cheaper may come in as late as at payment.
  sale.integralUse = { payNum: '900', amount: '9.00' } as never
  const { sent } = play({ 'pos/OccupyIntegralAndCoupon': answers({ isSuccess: true, respondCode: 'H2' }) })
  await mustBeSound(t)
  await mustBeSound(t)
  expect(sent('pos/OccupyIntegralAndCoupon')).toMatchObject([{ occupyIntegral: 900 }])
  expect([sent('pos/ReleaseByGuId').length, sale.respondCode]).toEqual([1, 'H2'])
})

test('points whose reservation was refused are reserved again, and never pay without that', async () => {
  const points = { payNum: '900', amount: '9.00' }
  Object.assign(sale, { memberDetail: anna, respondCode: 'H1', heldBenefits: '1000', integralUse: points })
  const replies = [
    { isSuccess: false, message: '系统繁忙' },
    { isSuccess: true, respondCode: 'H2' },
  ]
  const { sent } = play({ 'pos/OccupyIntegralAndCoupon': () => answers(replies.shift()) })
  await expect(mustBeSound(t)).rejects.toThrow('系统繁忙')
  await mustBeSound(t)
  expect(sale.respondCode).toBe('H2')
  // What another till has reserved for this member stays.
  Object.assign(sale, { respondCode: '' })
  replies.push({ isSuccess: false, message: '系统繁忙' })
  await expect(mustBeSound(t)).rejects.toThrow('系统繁忙')
  clearSale()
  expect(sent('pos/ReleaseCouponByMember')).toEqual([])
})

test("a fan's coupon that excludes points is refused while points are in use", async () => {
  const fans = { couponCode: 'F1', couponTypeId: 1, denomination: 20, effectiveEnd: '2999-01-01' }
  play({
    'pos/SearchCollarCardByCode': answers(null, { data: [{ ...fans, integralDeductionDisabled: true }] }),
    // For a member without coupons, the answer has no list.
    'pos/searchMember': answers({ ...anna, coupons: null }),
  })
  await returnAssociateCardMember((await searchMemberInfo('VIP1'))!)
  collectionData(newLine(shirt))
  expect(await findFanCoupon('F1', t)).toMatchObject(fans)
  sale.integralUse = { payNum: '1000', amount: '10.00' } as never
  await expect(findFanCoupon('F1', t)).rejects.toThrow('使用的券不允许积分抵现')
})

test.each([
  ['a member’s own for a latte', [{ couponCode: 'F1', couponTypeid: 3 }], {}, '该券不适用于当前销售类型'],
  ['a member’s own for an amount', [{ couponCode: 'F1', couponTypeid: 1 }], {}, '请在会员优惠中选择'],
  ['a fan’s for a latte', [], { couponTypeId: 3 }, '该券不适用于当前销售类型'],
  ['a fan’s that takes nothing off', [], { couponTypeId: 1, denomination: 0 }, '不是代金券'],
  [
    'a fan’s that is over, on an older iPhone',
    [],
    { couponTypeId: 1, denomination: 20, effectiveEnd: '2020-12-31 23:59:59' },
    '已过期',
  ],
])(
  "a coupon scanned at payment that can't be used there gets the right advice: %s",
  async (_case, coupons, fans, said) => {
    // Older iPhones want a "T" in place of the blank.
    vi.spyOn(Date, 'parse').mockReturnValue(NaN)
    play({
      'pos/SearchCollarCardByCode': answers(null, {
        data: [{ couponCode: 'F1', effectiveEnd: '2999-01-01', ...fans }],
      }),
      'pos/searchMember': answers({ ...anna, coupons }),
    })
    await returnAssociateCardMember((await searchMemberInfo('VIP1'))!)
    collectionData(newLine(shirt))
    await expect(findFanCoupon('F1', t)).rejects.toThrow(said)
  },
)

test('a coupon that is bought during a sale can be used in it, even beside points already reserved', async () => {
  const coupons = ['USED', 'NEW'].map((couponCode) => ({ couponCode }))
  play({ 'pos/searchMember': answers({ ...anna, coupons, integral: 300 }) })
  const before = { ...anna, coupons: [{ ...coupons[0], respondCode: 'H1' }], availableIntegral: 500 }
  Object.assign(sale, { memberDetail: before, respondCode: 'H1' })
  await refreshMember('VIP1')
  expect(sale.memberDetail).toEqual({ ...before, coupons: [before.coupons[0], coupons[1]] })
})
