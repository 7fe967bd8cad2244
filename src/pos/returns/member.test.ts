import { beforeEach, expect, test } from 'vitest'
import type { Member } from '@/members'
import { state } from '@/store'
import { playBackEnd, refused, type Sent } from '../../../tests/support/backEnd'
import { addition, collectionData, subtraction } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { totalsOf } from '../cart/totals'
import { enterGoods } from '../goods/enterGoods'
import { benefitsRefusal } from '../members/applyBenefits'
import { memberFields } from '../members/memberFields'
import { cart, order } from '../sale/sale'
import { sale } from '../sale/state'
import { mayDropBenefits } from '../settlement/paymentActions'
import { orderCertificationFault } from '../settlement/memberChecks'
import { ReturnGoodsData, splitPayments } from './beginReturn'
import { giftsOfFirstSize } from './firstSize'
import { askSoldOrder, readySoldOrder, type SoldLine, type SoldOrder } from './soldOrder'

const anna = { cardCode: 'VIP1', integral: 0, coupons: [] } as unknown as Member
const coupon = (couponCode: string, couponTypeid: number, more = {}) => ({
  couponCode,
  couponTypeid,
  couponName: couponCode,
  respondCode: 'H1',
  ...more,
})
const line = (seq: number, payamount: number) => ({
  seq,
  billCode: 'XS1',
  productId: seq,
  skuId: seq,
  productName: `商品${seq}`,
  saleTypeID: 4,
  qty: 1,
  retailPrice: 113.5,
  payamount,
})
/** A sold order whose first line is to be returned. */
const back = (order: object) => {
  const sold = readySoldOrder({
    id: 1,
    billCode: 'XS1',
    allowRefund: true,
    payList: [],
    ...order,
  } as never as SoldOrder)
  return { ...sold, detailList: sold.detailList.map((one, at): SoldLine => ({ ...one, isCheck: !at })) }
}
const payment = (seq: number, payTypeId: number, amount: number, balanceNumber = '', more = {}) => ({
  ...{ seq, payTypeId, amount, balanceNumber, paymentId: seq, orgAmount: amount, returnAmount: 0 },
  ...more,
})
const codes = () => memberFields().header.couponList.map(({ couponCode }) => couponCode)

beforeEach(() => {
  state.parameterPreservation = Object.fromEntries(
    Object.entries({ SD0027: '2', SD0028: '2', SD0045: '1' }).map(([code, paraValue]) => [code, { paraValue }]),
  ) as never
})

test('a return gives the discount coupon back, and an exchange uses it again', () => {
  const sold = back({
    detailList: [line(1, 102.15)],
    couponList: [coupon('Z', 2, { denomination: 0.9 }), coupon('D', 3)],
  })
  ReturnGoodsData(sold, { member: anna })
  expect([Number(order().payamount), codes()]).toEqual([-102.15, []])
  collectionData(newLine({ productId: 1, skuId: 1, productName: '商品1', retailPrice: 113.5 }))
  expect([Number(order().payamount), codes()]).toEqual([0, ['Z']])
})

test('coupon details that a sold order lacks come from the member, the brand from mbBrandPlatformCode', () => {
  const couponList = [{ couponCode: 'Z' }, { couponCode: 'U', mbBrandPlatformCode: 'UA' }] as never
  const member = { ...anna, coupons: [coupon('Z', 2, { denomination: 0.9 })] } as unknown as Member
  ReturnGoodsData(back({ detailList: [line(1, 102.15)], couponList }), { member })
  expect(sale.membershipCoupon).toMatchObject([{ couponCode: 'U', platformCode: 'UA' }])
  collectionData(newLine({ productId: 1, skuId: 1, productName: '商品1', retailPrice: 113.5 }))
  expect(Number(order().payamount)).toBe(0)
})

test("a fan's discount coupon stays used while the customer keeps goods that it made cheaper", () => {
  const detailList = [1, 2].map((seq) => ({ ...line(seq, 102.15), couponDiscount: 0.9 }))
  ReturnGoodsData(back({ isOvercharge: true, detailList, couponList: [coupon('F', 2, { discount: 0.9 })] }))
  expect([Number(order().payamount), codes()]).toEqual([-102.15, ['F']])
  // The coupon can't be given back alone, which would keep the lower price.
  expect(mayDropBenefits()).toBe(false)
})

test('an exchange, even a repeated one, discounts no more than the value of the returned goods', () => {
  const jacket = { productId: 9, skuId: 9, productName: '外套', retailPrice: 1000 }
  const couponList = [coupon('Z', 2, { denomination: 0.9 })]
  ReturnGoodsData(back({ detailList: [{ ...line(1, 102.15), couponDiscount: 0.9 }], couponList }), { member: anna })
  collectionData(newLine(jacket))
  // 10 % of 113.50, and not of 1,000.
  expect(cart().map(({ payamount }) => payamount)).toEqual([-102.15, 988.65])
  addition(cart()[1], 1)
  expect(cart()[1]).toMatchObject({ qty: 2, payamount: 1988.65 })
  subtraction(cart()[1], 1)
  const [, taken] = cart()
  ReturnGoodsData(back({ detailList: [taken], couponList }), { member: anna })
  collectionData(newLine({ ...jacket, skuId: 10, retailPrice: 3000 }))
  expect(Number(order().payamount)).toBe(2000)
})

test('a coupon keeps paying for kept goods as long as they are worth its minimum amount', () => {
  const twenty = coupon('A', 1, { denomination: 20, expdAmount: 100 })
  const serving = (kept: number) => {
    const payList = [payment(1, 5, 20, 'A'), payment(2, 0, 80 + kept)]
    const detailList = [line(1, 100), line(2, kept)]
    ReturnGoodsData(back({ isOvercharge: true, detailList, couponList: [twenty], payList }), { member: anna })
    expect(sale.membershipCoupon).toMatchObject([{ couponCode: 'A', respondCode: '' }])
    return [splitPayments().servePurpose.some(({ balanceNumber }) => balanceNumber === 'A'), codes()]
  }
  expect([serving(192.7), serving(60)]).toEqual([
    [true, ['A']],
    [false, []],
  ])
})

/** The first of two lines is returned, in a shop where coupons may pay again. */
test.each<[string, object[], object[], number[][], number[][], string[]]>([
  [
    'points',
    [payment(1, 6, 100), payment(2, 2, 68)],
    [],
    [[2, 39]],
    [
      [6, 100],
      [2, 29],
    ],
    [],
  ],
  [
    "the mall's voucher",
    [payment(1, 9, 50, 'M'), payment(2, 0, 118)],
    [{ couponCode: 'M', denomination: 50 }],
    [[0, 39]],
    [
      [9, 50],
      [0, 79],
    ],
    ['M'],
  ],
  [
    "a fan's coupon, beside points that are more than is needed",
    [payment(1, 6, 148), payment(2, 8, 20, 'F')],
    [coupon('F', 1, { denomination: 20 })],
    [[6, 39]],
    [
      [8, 20],
      [6, 109],
    ],
    ['F'],
  ],
  [
    'a card for one use',
    [payment(1, 11, 150, 'C', { isOneOff: true }), payment(2, 0, 18)],
    [],
    [
      [11, 21],
      [0, 18],
    ],
    [[11, 129]],
    [],
  ],
])('after a partial return the kept goods stay paid for by %s', (_case, payList, couponList, refund, serves, used) => {
  const detailList = [line(1, 39), line(2, 129)]
  ReturnGoodsData(back({ isOvercharge: true, detailList, couponList, payList }), { member: anna })
  const split = splitPayments()
  const parts = (lines: { payTypeId: number; returnAmount: number }[]) =>
    lines.map(({ payTypeId, returnAmount }) => [payTypeId, returnAmount])
  expect([parts(split.refund), parts(split.servePurpose), codes()]).toEqual([refund, serves, used])
})

test.each([
  // A coupon that paid for both parts would be free again with the first of them.
  [', and takes them whole', 40, [20, 36.1], ['TWENTY', 'GIFT', 'TENTH', 'GOODS']],
  [', and leaves those that have paid with the rest of the order', 215.6, [56.1], ['GIFT', 'TENTH', 'GOODS']],
])('a size exchange keeps what its coupons gave, whatever their minimum amount%s', (_more, cash, paid, used) => {
  const couponList = [
    coupon('TWENTY', 1, { denomination: 20, expdAmount: 100 }),
    coupon('TENTH', 2, { denomination: 0.9 }),
    coupon('GIFT', 1, { isGift: true }),
    coupon('OTHER', 1, { isGift: true }),
    coupon('GOODS', 3),
  ]
  const vest = { ...line(1, 56.1), couponDiscount: 0.9, giftCouponCode: 'GIFT' }
  const payList = [payment(1, 5, 20, 'TWENTY'), payment(2, 0, cash)]
  const sold = back({ isOvercharge: true, detailList: [vest, line(2, 179.5)], couponList, payList })
  ReturnGoodsData(sold, { member: anna, isSameParagraph: true })
  const t = (_key: string, text: string) => text
  const goods = { productId: 1, skuId: 11, productName: '商品1', retailPrice: 113.5 }
  enterGoods({ goods } as never, t)
  const { refund, servePurpose } = splitPayments()
  expect([Number(order().payamount), refund, servePurpose.map(({ returnAmount }) => returnAmount)]).toEqual([
    0,
    [],
    paid,
  ])
  expect(codes()).toEqual(used)
  expect(cart()[1]).toMatchObject({ payamount: 56.1, couponDiscount: 0.9, giftCouponCode: 'GIFT' })
  state.PaymentManagementData = [{ payTypeid: 5 }] as never
  expect(benefitsRefusal(t)).toBe('会员优惠不可用')
})

test.each([false, true])(
  "coupons keep paying in a return even if the member's card is gone (size exchange: %s)",
  async (isSameParagraph) => {
    const couponList = [coupon('A', 1, { denomination: 20 })]
    const payList = [payment(1, 5, 20, 'A'), payment(2, 0, 80)]
    const detailList = isSameParagraph ? [line(1, 100)] : [line(1, 39), line(2, 61)]
    ReturnGoodsData(back({ isOvercharge: true, mbCardCode: 'GONE', detailList, couponList, payList }), {
      isSameParagraph,
    })
    const t = (_key: string, text: string) => text
    if (isSameParagraph)
      enterGoods({ goods: { productId: 1, skuId: 11, productName: '商品1', retailPrice: 113.5 } } as never, t)
    const { refund, servePurpose } = splitPayments()
    expect(refund.map(({ returnAmount }) => returnAmount)).toEqual(isSameParagraph ? [] : [39])
    expect(servePurpose.map(({ returnAmount }) => returnAmount)).toEqual(isSameParagraph ? [20, 80] : [20, 41])
    expect(codes()).toEqual(['A'])
    // Nobody can be asked about a member who is gone.
    expect(await orderCertificationFault(t)).toBeUndefined()
  },
)

test('goods that cost nothing can be returned although their order has no payments', async () => {
  const answer = { id: 1, billCode: 'XS1', allowRefund: true, detailList: [line(1, 0)] }
  playBackEnd({ 'SdPosOrder/GetAppQueryOnDutyInfo': answer })
  const sold = readySoldOrder(await askSoldOrder('XS1'))
  ReturnGoodsData({ ...sold, detailList: sold.detailList.map((one) => ({ ...one, isCheck: true })) })
  expect([cart().length, splitPayments().refund]).toEqual([1, []])
})

test('a return refunds what the goods cost, even if the service spells line fields differently', async () => {
  const { skuId, saleTypeID: _type, ...rest } = line(1, 100)
  const told = {
    ...{ ...rest, skuID: skuId, saleTypeId: 2, employeeID: 7, barcode: '690', activityId: 503 },
    ...{ discount: null, rejQty: null },
  }
  playBackEnd({ 'SdPosOrder/GetAppQueryOnDutyInfo': { id: 1, billCode: 'XS1', allowRefund: true, detailList: [told] } })
  const sold = readySoldOrder(await askSoldOrder('XS1'))
  expect(sold.detailList).toMatchObject([{ showQty: 1, rejQty: 0 }])
  ReturnGoodsData({ ...sold, detailList: sold.detailList.map((one) => ({ ...one, isCheck: true })) })
  expect([totalsOf(cart()).payamount, cart()[0]]).toMatchObject([
    -100,
    { skuId: 1, saleTypeID: 2, employeeId: 7, barCode: '690', activiteId: 503, discount: 1 },
  ])
  expect(cart()[0]).not.toHaveProperty('skuID')
})

test('a return after any number of size exchanges names the gift that came with the first size', async () => {
  const exchange = (billCode: string, sourceBillNo: string, rejQty: number) => ({
    billCode,
    detailList: [
      { ...line(1, -100), qty: -1, sourceBillNo, sourceSeq: 1 },
      { ...line(1, 100), seq: 2, saleTypeID: 19, rejQty },
    ],
  })
  const gift = { ...line(2, 0), productName: '袜子', saleTypeID: 2, presentFromSeq: 1, rejQty: 0 }
  const orders = [
    { billCode: 'XS1', detailList: [{ ...line(1, 100), rejQty: 1 }, gift] },
    { ...exchange('XS2', 'XS1', 1) },
  ]
  // The second exchange took its goods from the new size.
  const last = exchange('XS3', 'XS2', 0)
  last.detailList[0] = { ...last.detailList[0], sourceSeq: 2 } as never
  playBackEnd({
    'SdPosOrder/GetAppQueryOnDutyInfo': ({ fields }: Sent) => orders.find(({ billCode }) => billCode === fields.billNo),
  })
  const sold = readySoldOrder(last as never)
  const tick = (isCheck: boolean) => ({ ...sold, detailList: sold.detailList.map((one) => ({ ...one, isCheck })) })
  const t = (_key: string, text: string, ...values: unknown[]) => [text, ...values].join('|')
  expect(await giftsOfFirstSize(tick(true), t)).toContain('袜子 × 1|XS1')
  expect(await giftsOfFirstSize(tick(false), t)).toBeUndefined()
  gift.rejQty = 1
  expect(await giftsOfFirstSize(tick(true), t)).toBeUndefined()
  // An order that can't be found any more keeps nobody from returning the goods.
  playBackEnd({ 'SdPosOrder/GetAppQueryOnDutyInfo': refused('单据不存在') })
  expect(await giftsOfFirstSize(tick(true), t)).toBeUndefined()
})
