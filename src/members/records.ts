/** 1 takes an amount off, 2 a part of the price, 3 stands for certain goods. */
export const couponKinds = { amount: 1, discount: 2, exchange: 3 }

/** A coupon, as the member system describes it. What the till doesn't read goes on to the order unchanged. */
export interface Coupon {
  couponCode: string
  couponId: number
  couponName: string
  /** One of `couponKinds`. */
  couponTypeid: number
  /** The amount, or for a discount coupon what is left of the price. */
  denomination: number
  denominationOrDiscountStr?: string
  discount?: number
  isGift?: boolean
  giftQty?: number
  notice?: string
  effectiveStart?: string
  effectiveEnd: string
  /** Goods bought with it cost their regular price. */
  regularSaleEnabled?: boolean
  /** Excludes the use of points. */
  integralDeductionDisabled?: boolean
  isEnableMinDiscount?: boolean
  minDiscount?: number
  /** The minimum that must be sold for it, in money or in pieces. There is none if `expdImited` is 0 or false. */
  expdImited?: number | boolean
  expdAmount?: number
  expdQty?: number
  /** The same as `expdAmount`. */
  extraAmount?: number
  /** Rules that go to the price service and into the order as they are. */
  performanceFactor?: number
  limitBuyingTimes?: number
  factorType?: number
  applyAllGrade?: boolean
  applyAllSku?: boolean
  doubleDiscountEnabled?: boolean
  doubleDiscountMemberGradeList?: unknown[]
  cumulativeUse?: boolean
  isSupDeffCouponTypes?: boolean
  verificationModeid?: number
  /** The member system has refused it for the goods that come back. */
  isNotAvailable?: boolean
  /** The brand's own member system, if the coupon is from one. */
  platformCode?: string
  couponKeycode?: string
  isOccupied?: number | boolean
  exchangeProductMax?: number
  /** The reservation that keeps it for this sale. */
  respondCode?: string
}

/** How points become money. */
export interface CashRule {
  tacticId: number
  tacticCode: string
  tacticName: string
  exchCashEnabled: boolean
  /** The number of points that are worth `cashAmount`. */
  integral?: number
  cashAmount: number
  /** 1: the limits are amounts; 2: parts of the order in percent. */
  limitTypeid: number
  limitDown: number
  limitUp: number
  /** The least amount of the order. */
  abovePayamount: number
  limitIntegralAble?: boolean
  /** Points are used in multiples of this. */
  limitIntegral?: number
  /** The rule is for the points of a brand's own member system. */
  platformCode?: string
}

export interface Member {
  id: number
  /** The organisation that the member belongs to. */
  ouId?: number
  cardCode: string
  memberName: string
  mobile: string
  gradeId: number
  gradeCode: string
  gradeName: string
  birthDate?: string
  /** The part of a price that this member pays, where grades give a discount. */
  discount: number
  integral: number
  availableIntegral?: number
  /** The reservation that keeps points and coupons for this sale. */
  respondCode?: string
  /** The customer has proved their identity, as points and balances require. */
  isVerified?: boolean
  /** The member was restored with an order that was on hold, and belongs to that order only. */
  isOfHeldOrder?: boolean
  /** The card was shown before its order was taken from hold, and may belong to another order. */
  cameFirst?: boolean
  /** The available points, before this sale has reserved any. */
  backupsAvailableIntegral?: number
  integralExchtacticCash?: CashRule[]
  coupons: Coupon[]
  expendLasttime?: string
  /** The same person at a brand's own member system. */
  thirdMemberDetail?: { cardCode: string; platformCode: string; integral?: number; coupons?: Coupon[] } | null
}
