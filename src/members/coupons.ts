import { formatTime } from '@/common'
import { codes, operation, shop, type Reply } from './operation'
import type { Coupon } from './records'

const data = <T>(reply: Reply) => reply.data as T
const dateTime = (date: Date | string) => formatTime(date, '-')

export interface CouponCheck {
  isEnableUse: boolean
  /** The reason for a refusal, in `msg` or `message`. */
  msg?: string
  message?: string
  couponUsedOutPutDto?: { couponCodes: string; isEnableUse: boolean }[]
}

/** Whether coupons, and points by a rule, may be used for these goods. */
export const certificationCoupon = operation('CouponsUsedCheckBool', {
  body: (
    memberCardCodeOrMobile: string,
    couponCodes: string[],
    skuCodes: string[],
    tacticCode = '',
    isCertiCardStatus = true,
  ) => {
    const { groupCode, ouCode, areaCode, shopCode } = codes()
    return {
      groupCode,
      shopOuCode: ouCode,
      shopAreaCode: areaCode,
      shopCode,
      isMember: true,
      memberCardCodeOrMobile,
      openId: '',
      couponCodes,
      skuCodes,
      tacticCode,
      isCertiCardStatus,
    }
  },
  closed: { isEnableUse: true } as CouponCheck,
  log: 'refusals',
})

/** Coupons of services that name the type `couponTypeId`. */
export interface FoundCoupon extends Coupon {
  couponTypeId: number
  /** The card of the member who owns the coupon; empty for one that anybody may use. */
  cardCode?: string
  /** The owner's card at the brand's own member system. */
  memberCode?: string
}

interface CouponKey {
  couponCode: string
  couponKeycode: string
  guid: string
}

/** Finds coupons by their codes. A discount coupon also has its part of the price as `discount`. */
export const SearchCollarCardByCode = operation('SearchCollarCardByCode', {
  body: (
    couponNumbers: string[],
    when: Date,
    memberCardCode: string,
    barCodes: string[] = [],
    isCheck = false,
    isSelfCheck = false,
    couponKeyList: CouponKey[] = [],
  ) => ({
    ...shop(),
    couponNumbers,
    memberCardCode,
    validRrangeTime: dateTime(when),
    barCodes,
    isSelfCheck,
    isCheck,
    couponKeyList,
    thirdPartyCouponType: 0,
    objectType: 0,
  }),
  answer: (reply) => data<FoundCoupon[] | null>(reply) ?? [],
  closed: [],
  unchecked: true,
})

/** Says that coupons are used up. */
export const WriteOffFanCoupons = operation('WriteOffFanCoupons', {
  body: (couponNumbers: string[], when: Date | string, memberCardCode: string, billNo: string | 0) => ({
    ...shop(),
    couponNumbers,
    writeOffTime: dateTime(when),
    memberCardCode,
    barCodes: '',
    billNo: billNo || 0,
  }),
  answer: () => undefined,
  closed: undefined,
})

/** Restores coupons that were written off. */
export const RollFanCoupons = operation('RollFanCoupons', {
  body: (couponNumbers: string[], billNo: string | 0) => ({ ...shop(), couponNumbers, billNo: billNo || 0 }),
  closed: {} as unknown,
})

/** A coupon by its code, with its owner. Nothing where there is no member system. */
export const SearchExchangeCouponCodeDetail = operation('SearchExchangeCouponCodeDetail', {
  body: (
    couponCode: string,
    memberCardOrMobile = '',
    couponTypeId = 3,
    couponKeycode: string | null = null,
    guid: string | null = null,
  ) => ({ ...shop(), memberCardOrMobile, couponCode, couponTypeId, couponKeycode, guid }),
  answer: (reply) => data<FoundCoupon | null>(reply),
  closed: null,
  log: 'refusals',
})

export interface CouponGoods {
  skuId: number
  retailPrice: number
  extraAmount?: number
}
const listed = (reply: Reply) => ({ items: data<CouponGoods[] | null>(reply) ?? [], totalCount: reply.totalCount ?? 0 })

/** The goods that an exchange coupon stands for, page by page. */
export const SearchSkuOfExchangeCoupon = operation('SearchSkuOfExchangeCoupon', {
  body: (query: object) => ({ ...query, ...shop() }),
  answer: listed,
  closed: { items: [], totalCount: 0 },
})

/** The goods that a gift coupon gives. */
export const SearchSkuOfGiftCoupon = operation('SearchSkuOfGiftCoupon', {
  body: (query: object) => ({ ...query, ...shop() }),
  answer: listed,
  closed: { items: [], totalCount: 0 },
})

/** Refuses goods that an exchange coupon doesn't stand for. */
export const ExchangeCouponUsedCheck = operation('ExchangeCouponUsedCheck', {
  body: (
    couponCode: string,
    couponGuid: string,
    skuList: { skuId: number; num: number }[],
    memberCardOrMobile: string,
    couponKeycode: string | null = null,
    guid: string | null = null,
  ) => ({
    ...shop(),
    couponCode,
    couponGuid,
    skuList,
    memberCardOrMobile,
    couponKeycode,
    guid,
  }),
  answer: () => undefined,
  closed: undefined,
})

/** A voucher of the mall that the shop stands in. */
export interface MallVoucher {
  couponCode: string
  mallCouponCode: string
  couponId: number
  couponName: string
  denomination: number
  usageRules: string
  effectiveEnd: string
  regularSaleEnabled?: boolean
  /** Chosen for this sale. */
  whetherUse?: boolean
  /** The mall's decision on it, if there is one. */
  isEnableUse?: boolean
  msg?: string
}

/** Whether the mall takes these vouchers for these goods. */
export const MallCouponsUsedCheckInApi = operation('MallCouponsUsedCheckInApi', {
  body: (couponCodes: string[], isCertiCardStatus = false, skuCodes: string[] = []) => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, shopOuCode: ouCode, shopCode, isCertiCardStatus, isCheckProduct: true, couponCodes, skuCodes }
  },
  answer: (reply) => data<MallVoucher[] | null>(reply) ?? [],
  closed: [],
})

export const UseMallCouponUsage = operation('UseMallCouponUsage', {
  body: (couponCodes: string[] = [], billNo = '') => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, shopOuCode: ouCode, ouCode, shopCode, couponCodes, billNo }
  },
  answer: data,
  closed: [] as unknown,
})

export interface CouponTime {
  couponCode: string
  effStartTime: string
  effEndTime: string
}

/** The period in which coupons are valid. */
export const GetCouponEffByCode = operation('GetCouponEffByCode', {
  body: (couponCodes: string[]) => ({ groupId: codes().groupId, couponCodes }),
  answer: (reply) => data<CouponTime[] | null>(reply) ?? [],
  closed: [],
})
