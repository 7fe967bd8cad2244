import type { CashRule, Coupon, Member } from '@/members/records'
import type { World } from '../world'

const day = 86_400_000
const fromNow = (days: number) => new Date(Date.now() + days * day).toISOString()

export const grades = [
  { gradeId: 1, gradeCode: 'SILVER', gradeName: '银卡', discount: 0.95 },
  { gradeId: 2, gradeCode: 'GOLD', gradeName: '金卡', discount: 0.88 },
]

/**
 * Rules for paying with points. One limits them to a part of the order, the others to an amount. The last one allows
 * more points than a small sale is worth.
 */
const cashRules: CashRule[] = [
  {
    tacticId: 1,
    tacticCode: 'JF01',
    tacticName: '100 积分抵 1 元',
    exchCashEnabled: true,
    integral: 100,
    cashAmount: 1,
    limitTypeid: 2,
    limitDown: 0,
    limitUp: 50,
    abovePayamount: 50,
    limitIntegralAble: true,
    limitIntegral: 100,
  },
  {
    tacticId: 2,
    tacticCode: 'JF02',
    tacticName: '大额抵扣',
    exchCashEnabled: true,
    integral: 80,
    cashAmount: 1,
    limitTypeid: 1,
    limitDown: 20,
    limitUp: 200,
    abovePayamount: 300,
  },
  {
    tacticId: 3,
    tacticCode: 'JF03',
    tacticName: '小额抵扣',
    exchCashEnabled: true,
    integral: 100,
    cashAmount: 1,
    limitTypeid: 1,
    limitDown: 1,
    limitUp: 50,
    abovePayamount: 0,
  },
]

interface Kind {
  name: string
  couponTypeid?: number
  denomination?: number
  days?: number
  couponFields?: Partial<Coupon> & { /** The coupon is only valid for this product. */ productId?: number }
}

/** One of each kind of coupon that a till must support. */
export const kinds = {
  twenty: { name: '满 100 减 20', denomination: 20, couponFields: { expdAmount: 100 } },
  fifty: {
    name: '满 300 减 50，不与积分同用',
    denomination: 50,
    couponFields: { expdAmount: 300, integralDeductionDisabled: true },
  },
  sunday: { name: '周日到期的 10 元券', denomination: 10, days: 2 },
  tenPercent: {
    name: '九折券',
    couponTypeid: 2,
    denomination: 0.9,
    couponFields: { discount: 0.9, denominationOrDiscountStr: '9 折' },
  },
  regular: { name: '正价商品 30 元券', denomination: 30, couponFields: { regularSaleEnabled: true } },
  gift: { name: '赠品券', denomination: 0, couponFields: { isGift: true, giftQty: 1 } },
  exchange: {
    name: '兑换券',
    couponTypeid: 3,
    denomination: 0,
    couponFields: { exchangeProductMax: 2, notice: '兑换指定商品，每件补差 9.9 元', productId: 1001 },
  },
  over: { name: '昨天到期的 20 元券', denomination: 20, days: -1 },
  regularTenPercent: {
    name: '正价九折券',
    couponTypeid: 2,
    denomination: 0.9,
    couponFields: { discount: 0.9, denominationOrDiscountStr: '9 折', regularSaleEnabled: true },
  },
  twoPieces: { name: '满 2 件减 30', denomination: 30, couponFields: { expdQty: 2 } },
} satisfies Record<string, Kind>

export interface OwnCoupon extends Coupon {
  productId?: number
  used?: boolean
}

export function couponOf(kind: keyof typeof kinds, couponCode: string): OwnCoupon {
  const { name, couponTypeid = 1, denomination = 0, days = 30, couponFields = {} }: Kind = kinds[kind]
  return {
    couponCode,
    couponKeycode: '',
    couponId: Object.keys(kinds).indexOf(kind) + 1,
    couponName: name,
    couponTypeid,
    denomination,
    denominationOrDiscountStr: '',
    isGift: false,
    giftQty: 0,
    notice: '',
    effectiveStart: fromNow(-30),
    effectiveEnd: fromNow(days),
    regularSaleEnabled: false,
    integralDeductionDisabled: false,
    isEnableMinDiscount: false,
    minDiscount: 1,
    platformCode: '',
    isOccupied: 0,
    expdImited: couponFields.expdAmount || couponFields.expdQty ? 1 : 0,
    expdAmount: 0,
    expdQty: 0,
    extraAmount: 0,
    applyAllGrade: true,
    applyAllSku: true,
    doubleDiscountEnabled: false,
    doubleDiscountMemberGradeList: [],
    cumulativeUse: true,
    isSupDeffCouponTypes: true,
    verificationModeid: 0,
    exchangeProductMax: 0,
    ...couponFields,
  }
}

export interface Known extends Member {
  coupons: OwnCoupon[]
  tagIds: number[]
  /** When, where and by whom the member was registered at a till. */
  registered?: { at: number; shopId?: number; employeeId?: number }
}

const person = (
  id: number,
  memberName: string,
  grade: number,
  integral: number,
  coupons: OwnCoupon[],
  tagIds: number[] = [],
): Known => ({
  id,
  ouId: 3,
  cardCode: `VIP${String(id).padStart(5, '0')}`,
  memberName,
  mobile: `1390000000${id}`,
  ...grades[grade],
  birthDate: '1990-06-18',
  integral,
  integralExchtacticCash: cashRules,
  coupons,
  expendLasttime: integral ? fromNow(-12) : '3000-12-31',
  thirdMemberDetail: null,
  tagIds,
})

/** What goods cost for members of a grade. */
export const priceFor = ({ discount }: { discount: number }, retailPrice: number) =>
  Math.round(retailPrice * discount * 10) / 10

export const members = (world: Pick<World, 'keep'>) =>
  world.keep('members', () => [
    person(
      1,
      '王芳',
      1,
      32_000,
      [
        couponOf('twenty', 'YHQ1001'),
        couponOf('fifty', 'YHQ1002'),
        couponOf('sunday', 'YHQ1003'),
        couponOf('tenPercent', 'YHQ1004'),
        couponOf('regular', 'YHQ1005'),
        couponOf('gift', 'YHQ1006'),
        couponOf('exchange', 'YHQ1007'),
        couponOf('over', 'YHQ1008'),
        couponOf('regularTenPercent', 'YHQ1009'),
        couponOf('twoPieces', 'YHQ1010'),
      ],
      [1, 4],
    ),
    // This member belongs to another company of the chain.
    { ...person(2, '刘洋', 0, 800, [couponOf('twenty', 'YHQ2001')], [2]), ouId: 32 },
    { ...person(3, '赵静', 0, 0, []), thirdMemberDetail: { cardCode: 'ZR00003', platformCode: 'zezurovo' } },
  ])

/** Where members' points come from, the latest first. */
export const pointsLog = (world: Pick<World, 'keep'>) =>
  world.keep('pointsLog', () => [] as { memberId: number; points: number; description: string; at: string }[])
export function addPoints(world: Pick<World, 'keep'>, member: Known, points: number, description: string) {
  member.integral += points
  if (points) pointsLog(world).unshift({ memberId: member.id, points, description, at: new Date().toISOString() })
}

/** New members get a silver card, points and a coupon. */
export function register(world: World, fields: Partial<Known>): Known {
  const all = members(world)
  const id = all.length + 1
  const member = { ...person(id, '', 0, 0, [couponOf('twenty', `YHQ${id}001`)]), ...fields }
  addPoints(world, member, 1000, '注册赠送')
  all.push(member)
  return member
}

export const tagGroups = [
  {
    tagGroupName: '喜好',
    tags: [
      { id: 1, tagName: '喜欢新品', tagTypeid: 1 },
      { id: 2, tagName: '只看折扣', tagTypeid: 1 },
      { id: 3, tagName: '偏爱深色', tagTypeid: 1 },
    ],
  },
  { tagGroupName: '系统', tags: [{ id: 4, tagName: '高消费', tagTypeid: 2 }] },
  {
    tagGroupName: '尺码',
    tags: [
      { id: 5, tagName: '上装 M', tagTypeid: 1 },
      { id: 6, tagName: '上装 L', tagTypeid: 1 },
    ],
  },
]
