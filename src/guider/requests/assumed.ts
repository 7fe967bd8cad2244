/**
 * Requests that the pages need and that still have to be agreed on with the guide service. The sandbox serves them as they are
 * written here.
 */
import { call, rowsFrom } from '@/api'
import type { FigureForm } from '@/common'
import type { Found } from '@/lists'
import type { CustomerRow } from '../customers/customers'
import { mall } from '../guide/mall'
import { guide } from '../guide/session'
import { firstShopCode, selectShop } from '../guide/shops'

interface Part {
  skipCount: number
  maxResultCount: number
}
interface Options {
  signal?: AbortSignal
}

/**
 * The format in which the home page, the overview and the month report get their rates: "rate" if 85% is 0.85,
 * "percent" if it is 85.
 */
export const guideRateForm: FigureForm = 'rate'

/** A coupon that a guide may give to customers. */
export interface GuideCoupon {
  id: number
  couponName: string
  /** 1 an amount, 2 a discount. */
  couponTypeid: number
  /** 0.85 means that 85% of the price has to be paid. */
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
export const guideCoupons = (query: Part, options?: Options) =>
  call.get<Found<GuideCoupon>>('wx', 'GuiderV2Coupon/GetAll', query, options)

/** A member whom a task asks the guide to call, and the result. */
export interface TaskMember extends CustomerRow {
  memberId: number
  recordId: number
  modeId: number
  resultId: number
}
export const taskMembers = (query: Part & { taskId: string; quickName: string }, options?: Options) =>
  call.post<Found<TaskMember>>('wx', 'GuiderV2ResturnvisitTask/GetTaskMembers', query, options)

/** Goods that the online mall sells. */
export interface MallGoods {
  goods_commonid: string
  goods_name: string
  goods_price: string
  goods_storage: number
  goods_image_url: string
  goods_url: string
}

/** An activity that the mall's customers can take part in. */
export interface GuideActivity {
  special_id: string
  special_title: string
  special_desc: string
  special_image: string
}
interface Activities {
  special_list: GuideActivity[] | null
  count_info?: { hasmore: number | boolean }
}
export const guideActivities = (
  fields: { store_id?: string; special_title: string; yun_shop_id: string },
  page: number,
) => mall<Activities>('getSpecialList', fields, { page: String(page) })

/**
 * How many coupons and activities a guide can pass on. The service doesn't count activities: only those of the first
 * page are known.
 */
export async function couponCount() {
  const { items, totalCount } = await guideCoupons({ skipCount: 0, maxResultCount: 10 })
  return totalCount ?? items?.length
}
export async function activityCount() {
  const yun_shop_id = selectShop.get()?.shop_code ?? firstShopCode()
  const asked = { store_id: guide.record.storeCode, special_title: '', yun_shop_id }
  const { special_list, count_info } = await guideActivities(asked, 1)
  return { value: special_list?.length ?? 0, unit: Number(count_info?.hasmore ?? 0) ? '+' : '' }
}

/**
 * A recipient of a message. As agreed on, members are identified by `memberId` and fans by `openId`. Customers who have
 * neither are identified by `customerId`. If the service doesn't know that field, fans who were ticked one by one get
 * nothing.
 * To reach all fans of a filter, a message has `isAll` and the `fanCondition`, while `isMember` is false. A service
 * that takes this for all customers would write to all members too. So test a new service with a single fan first.
 */
export type Recipient = ({ memberId: number } | { openId: string } | { customerId: number }) & { unionId?: string }

/** A person in the log of sent messages. Only the picture is agreed on. */
export interface LoggedRecipient {
  headUlr: string
  nickName?: string
}

/**
 * A segment of the guide's members, by one of the ways to divide them. Its name and how many it has are agreed on. The number by which they
 * are found is its `dtlId` or its `id`.
 */
export interface SegmentRow {
  dtlId?: number
  id?: number
  name: string
  memberQty: number
  /** As a fraction of 1. */
  memberQtyRate: number
  billCount?: number
  payamount?: number
  custPrice?: number
  payamountRate?: number
}

/** The development of a figure by days or months. With `isTotal` the values add up. */
export interface IncomePoint {
  date: string
  estimatedAmount: number
  billAmount: number
  paymentOrders: number
  numberOfCustomers: number
}
export const incomeCourse = async (
  body: {
    groupId?: number
    employeeId?: number
    startTime: string
    endTime: string
    byMonth: boolean
    isTotal: boolean
  },
  options?: Options,
) => rowsFrom<IncomePoint>(await call.post('wx', 'CommissionManagement/SearchCommissionCourse', body, options))

/** Requests a payout of commission. */
export const applyWithdrawal = (body: { groupId?: number; employeeId?: number; withdrawAmount: number }) =>
  call.post<{ billCode: string; createdTime: string }>('wx', 'CommissionManagement/ApplyCommissionWithdraw', body, {
    quiet: true,
  })

/** An order of the team whose commission isn't settled yet. */
export interface TeamIncome {
  id: number
  headimgUrl?: string
  nickName: string
  num: number
  /** The order's number. */
  remark: string
  time: string
}
export const teamIncome = (
  body: Part & { ouId?: number; shopkeeperId?: number; startTime: string; endTime: string },
  options?: Options,
) =>
  call.post<Found<TeamIncome> & { estimatedAmount: number; settlementAmount: number }>(
    'wx',
    'CommissionManagement/SearchTeamCommission',
    body,
    options,
  )

/** A change of the guide's own points; 1 means points were added. */
export interface PointChange {
  tacticName: string
  createdTime: string
  integralChg: number
  changeTypeid: number
}
export const guidePoints = (body: Part & { startTime: string; endTime: string }, options?: Options) =>
  call.post<Found<PointChange> & { canusedSettAmount: number }>('wx', 'GuiderV2Points/GetMyPoints', body, options)

/** The result of a coupon or gift card that the guide has given to customers. */
export interface CardEffect {
  id: number
  couponTypeid: number
  couponName: string
  shopissueName: string
  issuedQty: number
  usageQty: number
  useRate: number
  saleAmount: number
}
export const cardEffects = (body: Part & { couponTypeid: number | '' }, options?: Options) =>
  call.post<Found<CardEffect>>('wx', 'GuiderV2Coupon/GetEffects', body, options)
export interface CardUse {
  memberIcon?: string
  memberName: string
  couponCode: string
  usageShopId_ShopName: string
  usageTime: string
  issueTime: string
}
export const cardUses = (body: Part & { couponId: number; startTime: string; endTime: string }, options?: Options) =>
  call.post<Found<CardUse>>('wx', 'GuiderV2Coupon/GetUsages', body, options)

/*
 * Rows whose names aren't agreed on: of bookings `memberName`, `serviceName` and `mobile`; of the own commission `billCode`, `billAmount`,
 * `commissionAmount` and `isSettled`; of rankings `employeeName`, `shopName` and `wxAvatar`.
 */

/** When the guide is free on a day. The question's name is a guess: without it no booking can be moved. */
export interface FreeTime {
  startDateTime: string
  endDateTime: string
  isFull?: boolean
}
export const freeTimes = (body: object) =>
  call.post<FreeTime[] | null>('wx', 'GuiderV2ReservationService/SearchTimesOfDayForEmployee', body)
