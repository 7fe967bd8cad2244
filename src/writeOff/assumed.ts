/**
 * Requests that the write-offs need and that still have to be agreed on with the services. The sandbox serves them as they are
 * written here.
 */
import { call } from '@/api'
import type { Found as Rows } from '@/lists'
import type { CodeAnswer } from './codeService'

interface As {
  as?: 'cashier'
  signal?: AbortSignal
}
interface Part {
  skipCount: number
  maxResultCount: number
  startTime: string
  endTime: string
}

/*
 * The details of an activity's code include its `activeName`, `prizeName` and `memberName`. Without them it can be
 * written off, but nobody sees for which prize. Its `luckTime` is the time of its use: if an unused code has the time
 * of its draw there, it can't be written off. The details of a coupon, and a member's coupons, are in `resultInfo`.
 */

/** An activity's code that was written off. */
export interface ActivityRecord {
  headerPic?: string
  memberName: string
  luckCode: string
  luckTime: string
  activeName: string
}
export const shopRecords = (query: Part & { activeType: number; shopId: number }, options?: As) =>
  call.post<Rows<ActivityRecord>>('crmPort', 'CrmActivityVerification/GetCheckLuckRecords', query, options)
/** The codes that this guide has written off or, with `as: 'cashier'`, those of the till. */
export const ownRecords = (query: Part & { activeType: number }, options?: As) =>
  call.post<Rows<ActivityRecord>>('wx', 'GuiderV2MemberService/GetCheckLuckRecords', query, options)

/** A coupon that this guide has written off. */
export interface CouponRecord {
  usageTime: string
  couponCode: string
  shopName: string
}
export const couponRecords = (query: Part, options?: As) =>
  call.post<Rows<CouponRecord>>('wx', 'GuiderV2MemberService/GetCouponUseRecords', query, options)

/** Writes off a coupon, for a guide or at the till. */
export const writeOffGuideCoupon = (body: { ouId: number; shopId: number; couponCode: string }) =>
  call.post<CodeAnswer>('wx', 'GuiderV2MemberService/UseCoupon', body)
export const writeOffTillCoupon = (body: { ouid: number; shopid: number; couponCode: string; sourceTag: 1 }) =>
  call.post<CodeAnswer>('crmPort', 'CrmCouponUsage/UseCoupon', body)
