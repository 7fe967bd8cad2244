/**
 * Requests that the pages need and that nobody has agreed on with the guide service yet. The sandbox serves them as they
 * stand here.
 */
import { call } from '@/api'
import type { Found } from '@/lists'
import type { CustomerRow } from './customers'

interface Part {
  skipCount: number
  maxResultCount: number
}
interface Options {
  signal?: AbortSignal
}

/** A coupon that a guide may hand on. */
export interface GuideCoupon {
  id: number
  couponName: string
  /** 1 an amount, 2 a discount. */
  couponTypeid: number
  /** 0.85 of the price is left to pay. */
  discount: number
  denomination: number
  expdImited: boolean
  expdAmount: number
  expdQty: number
  expdImitedStr: string
  effectiveStart?: string
  effectiveEnd?: string
  effectiveTimeStr?: string
  applyAllArea?: boolean
  applyAllSku?: boolean
  notice?: string
}
export const guideCoupons = (query: Part, options?: Options) => call.get<Found<GuideCoupon>>('wx', 'GuiderV2Coupon/GetAll', query, options)

/** A member whom a task asks to call, and what has come of it. */
export interface TaskMember extends CustomerRow {
  memberId: number
  recordId: number
  modeId: number
  resultId: number
}
export const taskMembers = (query: Part & { taskId: string; quickName: string }, options?: Options) => call.post<Found<TaskMember>>('wx', 'GuiderV2ResturnvisitTask/GetTaskMembers', query, options)
