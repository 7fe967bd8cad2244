import { patch } from '@/common'
import { hasNoCouponId, type Coupon } from '@/members'
import { paymentKinds } from '../sale/payment'
import { newSale, sale } from '../sale/state'

export interface Kind {
  /** The number for asking promotions whether they allow this kind. Without one they don't treat it as a coupon. */
  askedAs?: 1 | 2 | 5
  /** Its payment method, if it stands for an amount. */
  paidAs?: number
  /** Takes a part off each price: on top of the promotions that allow it, and never beside one for the whole order. */
  isDiscount?: true
  /** Belongs to no member's list: it is entered at payment, and whoever brings it may use it. */
  isOutside?: true
  /** Belongs to a fan of a brand. Some brands reserve such coupons, each by a code of its own. */
  ofFans?: true
  /** Ends when the member's points and coupons are released. */
  isReleased?: true
  /** What else changes when a benefit of this kind sells goods at their regular price. All promotions end then. */
  atRegularPrice: {
    /** Gifts of promotions stay free. */
    keepsGifts?: true
    /** Ends the goods' own discount and the member's discount, too. */
    endsDiscounts?: true
    /** Gifts of a member's coupon are sold, not given away. */
    sellsGifts?: true
    /**
     * Members get their points and coupons back (`followRegularPrices` of `members/applyBenefits.ts`), and no other
     * discount is used up for nothing.
     */
    releases?: true
  }
}

/**
 * How each kind of coupon, voucher and card affects prices, promotions and the other kinds. A kind is named after the
 * field of the sale that holds those in use.
 */
export const benefitKinds = {
  membershipCoupon: { askedAs: 1, paidAs: paymentKinds.memberCoupon, isReleased: true, atRegularPrice: {} },
  memberDiscountCoupon: { askedAs: 2, isDiscount: true, isReleased: true, atRegularPrice: {} },
  fanOrMembersExchangeCoupon: { isReleased: true, atRegularPrice: {} },
  fanDiscountCoupon: {
    askedAs: 2,
    isDiscount: true,
    isOutside: true,
    ofFans: true,
    isReleased: true,
    atRegularPrice: { keepsGifts: true },
  },
  fanCoupons: {
    askedAs: 1,
    paidAs: paymentKinds.fanCoupon,
    isOutside: true,
    ofFans: true,
    atRegularPrice: { keepsGifts: true },
  },
  marketCoupon: { askedAs: 5, paidAs: paymentKinds.mallVoucher, isOutside: true, atRegularPrice: { releases: true } },
  RegularGiftCard: { atRegularPrice: { endsDiscounts: true, sellsGifts: true, releases: true } },
} satisfies Record<string, Kind>

export type BenefitKind = keyof typeof benefitKinds
/** The fields that all benefits in use have in common. */
interface Benefit extends Partial<Pick<Coupon, 'expdImited' | 'expdAmount' | 'expdQty'>> {
  couponCode: string
  couponId: number
  couponName: string
  denomination: number
  discount?: number
  regularSaleEnabled?: boolean
  isNotAvailable?: boolean
  integralDeductionDisabled?: boolean
  platformCode?: string
  respondCode?: string
}

type Fits = (kind: Kind) => unknown
const kinds = Object.entries(benefitKinds) as [BenefitKind, Kind][]
const ofKind = (name: BenefitKind) => [sale[name]].flat().filter(Boolean) as unknown as Benefit[]

/** The benefits in use whose kind fits, each with its kind. */
export const benefitsInUse = (fits: Fits = () => true) =>
  kinds.flatMap(([name, kind]) => (fits(kind) ? ofKind(name).map((benefit) => ({ kind, benefit })) : []))

/** Ends the use of all benefits of these kinds. */
export function forgetBenefits(fits: Fits) {
  const fresh = newSale()
  patch(sale, Object.fromEntries(kinds.flatMap(([name, kind]) => (fits(kind) ? [[name, fresh[name]]] : []))))
}

export const needsRegularPrice = (benefit: { regularSaleEnabled?: unknown }) => !!benefit.regularSaleEnabled

/** The rules for all other prices while benefits in use sell goods at their regular price. */
export function regularPriceRules() {
  const rules = benefitsInUse()
    .filter(({ benefit }) => needsRegularPrice(benefit))
    .map(({ kind }) => kind.atRegularPrice)
  return {
    keepsGifts: rules.every((rule) => rule.keepsGifts),
    endsDiscounts: rules.some((rule) => rule.endsDiscounts),
    sellsGifts: rules.some((rule) => rule.sellsGifts),
    releases: rules.some((rule) => rule.releases),
  }
}

/** The coupon that takes a part off each price. */
export const discountCoupon = () => benefitsInUse((kind) => kind.isDiscount)[0]?.benefit
/**
 * The part of a price that is left by the discount coupon: 0.9 takes 10 % off. For a member's coupon this is its
 * `denomination`.
 */
export function couponDiscount() {
  const coupon = discountCoupon()
  return coupon && !coupon.isNotAvailable ? Number(coupon.discount) || Number(coupon.denomination) || 1 : 1
}

/** A coupon in the form that promotions expect. */
export const asPromotionCoupon = (
  { askedAs, ofFans }: Kind,
  benefit: Pick<Benefit, 'couponId' | 'couponName' | 'platformCode' | 'regularSaleEnabled'>,
) => ({
  couponTypeId: askedAs!,
  // Some brands' fan coupons have an id that the promotions' service doesn't know.
  couponId: ofFans && hasNoCouponId(benefit) ? 0 : Number(benefit.couponId),
  couponName: String(benefit.couponName),
})
export const couponsForPromotions = () =>
  benefitsInUse((kind) => kind.askedAs).map(({ kind, benefit }) => asPromotionCoupon(kind, benefit))
