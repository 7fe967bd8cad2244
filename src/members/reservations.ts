import { codes, operation, organisation, shop, type Reply } from './operation'

/** The points and coupons that the member system keeps for a sale, so that nobody else can spend them. */
export interface Reservation {
  isSuccess: boolean
  /** Identifies the reservation from now on. */
  respondCode: string
  /** Why it was refused. */
  message?: string | null
  availableIntegral?: number | string
}
const reserved: Reservation = { availableIntegral: '', isSuccess: true, message: null, respondCode: '' }
const released = { isOK: true, msg: '成功' }

const place = () => {
  const { groupCode, ouCode, shopCode, areaCode } = codes()
  return { groupCode, channelOuCode: ouCode, channelTypeId: 1, channelCode: shopCode, channelAreaCode: areaCode }
}
const data = (reply: Reply) => reply.data

/**
 * Reserves points and coupons. Those of one brand's own member system are sent separately, with the member's card of
 * that system.
 */
export const IntegralOccupyChange = operation('OccupyIntegralAndCoupon', {
  body: (
    memberCardCodeOrMobile: string,
    occupyIntegral: number,
    couponCodes: string[],
    uaCouponCodes: string[] = [],
    memberCode: string | null = null,
  ) => ({
    ...place(),
    memberCardCodeOrMobile,
    isEnableOccupyCoupon: couponCodes.length + uaCouponCodes.length > 0,
    couponCodes,
    isEnableOccupyIntegral: occupyIntegral > 0,
    occupyIntegral,
    uaCouponDetail: { uaCouponCodes, memberCode, type: 0 },
  }),
  closed: reserved,
})

/** Adds points to a reservation. */
export const IntegralOccupyForWeb = operation('IntegralOccupyForWeb', {
  body: (respondCode: string, memberCardCodeOrMobile: string, occupyIntegral: number) => ({
    ...place(),
    memberCardCodeOrMobile,
    occupyIntegral,
    respondCode,
  }),
  closed: reserved,
})

/** Adds coupons to a reservation. */
export const CouponOccupyForWeb = operation('CouponOccupyForWeb', {
  body: (reponseCode: string, memberCardCodeOrMobile: string, couponCodes: string[]) => ({
    ...place(),
    couponCodes,
    memberCardCodeOrMobile,
    reponseCode,
  }),
  closed: reserved,
})

/** Frees every coupon that is reserved for a member. */
export const ReleaseCouponByMember = operation('ReleaseCouponByMember', {
  body: (cardCodeOrMobile: string) => ({ ...organisation(), cardCodeOrMobile }),
  closed: released,
})

/** Frees what a reservation keeps: its points, its coupons, or both ("two"). */
export const releaseIntegralOccupyChange = operation('ReleaseByGuId', {
  body: (kind: 'two' | 'integral' | 'coupon', memberCodeOrMobile: string, respondCode: string) => ({
    ...organisation(),
    memberCodeOrMobile,
    jRespondCode: kind === 'coupon' ? '' : respondCode,
    kRespondCode: kind === 'integral' ? '' : respondCode,
  }),
  closed: released,
})

interface Released {
  couponOccupys: { isReleased: boolean }[]
}
/** The state of a reservation: one may have ended by itself. */
export const SearchIntegralAndCouponReleaseLogByGuId = operation('SearchIntegralAndCouponReleaseLogByGuId', {
  body: (memberCodeOrMobile: string, integralRespondCode: string, couponRespondCode: string) => ({
    ...organisation(),
    memberCodeOrMobile,
    integralRespondCode,
    couponRespondCode,
  }),
  answer: ({ resultInfo }) => ({ couponOccupys: (resultInfo as Partial<Released> | null)?.couponOccupys ?? [] }),
  closed: { couponOccupys: [] } as Released,
  log: 'refusals',
})

/** Whether goods may be had for points. */
export const ProductUsedCheckBool = operation('ProductUsedCheckBool', {
  body: (mobileOrCardCode: string, skuCodes: string[], useIntegral: number, taticCode: string) => ({
    ...shop(),
    mobileOrCardCode,
    skuCodes,
    taticCode,
    useIntegral,
  }),
  closed: { isEnableUse: true, msg: '' },
})

export const CheckNLIntergral = operation('CheckNLIntergral', {
  body: (mobile = '', points: number | string = 0) => ({ ...shop(), mobile, intergral: Number(points) }),
  answer: data,
  closed: [] as unknown,
})

/** Books the points of a brand's own member system, after the order. */
export const UpDateNLIntergral = operation('UpDateNLIntergral', {
  body: (nlMemberId = '', points: number | string = 0, billNo = '', changeType = 2) => ({
    ...shop(),
    nlMemberId,
    intergral: Number(points),
    changeType: Number(changeType),
    billNo,
  }),
  answer: data,
  closed: [] as unknown,
})
