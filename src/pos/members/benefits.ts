import { patch, pick } from '@/common'
import { ServerError, type Translate } from '@/api'
import { isRefusal, mayBeDone } from '@/changes'
import { subtract } from '@/common/posArithmetic'
import {
  couponKinds,
  IntegralOccupyChange,
  isReservedApart,
  isNeverReserved,
  ReleaseCouponByMember,
  releaseIntegralOccupyChange,
  SearchIntegralAndCouponReleaseLogByGuId,
  searchMember,
  type CashRule,
  type Coupon,
  type FoundCoupon,
  type Member,
} from '@/members'
import { state } from '@/store'
import { keepSale } from '../sale/keepSale'
import { onDisk } from '../sale/onDisk'
import { newSale, sale } from '../sale/state'
import { paymentOf, type Currency, type Payment } from '../sale/payment'
import { ParameterHandle } from '../counter/parameters'
import { useTillTexts } from '../counter/texts'
import { methods, order, salesWith } from '../sale/sale'
import { benefitsInUse, forgetBenefits, type Kind } from '../cart/benefitKinds'
import { endOfToday } from './endOfToday'
import { freeLost, dropReservation } from './lostReservations'
import { integralLine, mostPoints } from './points'

/** What a member wants to use in this sale. */
export interface Selection {
  coupons: Coupon[]
  points: number
  /** How the points become money. */
  rule: CashRule | null
}

/** The fields of the sale for a member's points, and for the reservation of all benefits. */
const reservation = ['respondCode', 'heldBenefits', 'integralUse', 'cashRuleForMember'] as const

const sameText = ({ coupons, points }: Selection) =>
  [points, ...coupons.map(({ couponCode }) => couponCode).sort()].join('|')
/** A reservation was requested, and has no answer so far. */
const unanswered = '?'
/** The reservation was refused, and the earlier one is already freed: nothing is reserved. */
const refused = '-'

/** The coupons and points that this sale uses now. */
export function used(): Selection {
  const coupons = [...sale.membershipCoupon, sale.memberDiscountCoupon, sale.fanOrMembersExchangeCoupon].filter(
    (coupon) => coupon !== null,
  )
  return { coupons, points: Number(sale.integralUse?.payNum) || 0, rule: sale.cashRuleForMember }
}
export const hasBenefits = ({ coupons, points }: Selection) => coupons.length > 0 || points > 0

/** An exchange coupon may belong to no member: anyone can use it, and it isn't reserved. */
const isNobodys = ({ couponTypeid, couponCode, platformCode, cardCode }: Coupon & Partial<FoundCoupon>) =>
  couponTypeid === couponKinds.exchange &&
  !platformCode &&
  !cardCode &&
  !sale.memberDetail?.coupons.some((own) => own.couponCode === couponCode)
const isToReserve = ({ coupons, points }: Selection) => points > 0 || !coupons.every(isNobodys)

/** The same selection is still reserved, as far as the till knows. */
export const isReserved = (selection: Selection) => !!sale.respondCode && sale.heldBenefits === sameText(selection)

/** Frees what is reserved, and waits for it: the same coupon may be wanted again at once. */
async function freeReserved({ cardCode }: Member) {
  const { respondCode, heldBenefits } = sale
  await freeLost('benefits', cardCode)
  if (respondCode) {
    await releaseIntegralOccupyChange('two', cardCode, respondCode).catch((error) => {
      // A refusal means that the reservation has ended already: nothing is left to free.
      if (!isRefusal(error)) throw error
    })
  }
  if (!respondCode && heldBenefits === unanswered) {
    // A reservation that was never answered has no code. The member's coupons show whether it exists.
    const now = await searchMember(cardCode, endOfToday())
    if (now?.coupons.some((coupon) => coupon.isOccupied)) await ReleaseCouponByMember(cardCode)
  }
  patch(sale, { respondCode: '', heldBenefits: '' })
}

/**
 * Reserves points and coupons in the member system for this sale, so that nobody else can spend them. Earlier
 * reservations are freed first. A refusal is thrown in the system's own words.
 */
export async function reserveBenefits(selection: Selection): Promise<string> {
  const member = sale.memberDetail!
  await freeReserved(member)
  const { coupons, points, rule } = selection
  const codesOf = (rows: Coupon[]) => rows.map(({ couponCode }) => couponCode)
  const memberCoupons = coupons.filter((coupon) => !isNobodys(coupon))
  const couponCodes = codesOf(memberCoupons.filter((coupon) => !isReservedApart(coupon) && !isNeverReserved(coupon)))
  const apartCodes = codesOf(memberCoupons.filter(isReservedApart))
  const occupied = isNeverReserved(rule) ? 0 : points
  if (!couponCodes.length && !apartCodes.length && !occupied) return ''
  sale.heldBenefits = unanswered
  try {
    const { isSuccess, respondCode, message } = await IntegralOccupyChange(
      member.cardCode,
      occupied,
      couponCodes,
      apartCodes,
      member.thirdMemberDetail?.cardCode ?? null,
    )
    if (!isSuccess) throw new ServerError(message || useTillTexts()('FailedUseCoupon', '使用积分优惠券失败'))
    patch(sale, { respondCode, heldBenefits: sameText(selection) })
    // Only this code frees the points again: it must be on the disk in case the device shuts down now.
    keepSale()
    void onDisk()
    return respondCode
  } catch (error) {
    if (!mayBeDone(error)) sale.heldBenefits = refused
    throw error
  }
}

/** Whether the reservation differs from what is used: the order would use up all that is reserved. */
const isOutdated = () => !!sale.heldBenefits && (!!sale.respondCode || isToReserve(used())) && !isReserved(used())

/**
 * Whether exactly what the customer uses is still reserved. The reservation may have expired during a long
 * conversation.
 */
export async function isStillReserved() {
  const selection = used()
  if (isOutdated()) return false
  if (
    !isToReserve(selection) ||
    !ParameterHandle('SD0077') ||
    !salesWith.reservedBenefits.includes(sale.currentSalesType)
  )
    return true
  if (!isReserved(selection)) return false
  const { couponOccupys = [] } = await SearchIntegralAndCouponReleaseLogByGuId(
    sale.memberDetail?.cardCode ?? '',
    sale.respondCode,
    sale.respondCode,
  )
  return !couponOccupys.some(({ isReleased }) => isReleased)
}

/** Frees what is reserved, in the background. */
function letReservedGo() {
  const { memberDetail, respondCode, heldBenefits } = sale
  if (memberDetail && (respondCode || heldBenefits === unanswered))
    dropReservation({ kind: 'benefits', number: memberDetail.cardCode, code: respondCode || undefined })
  patch(sale, { respondCode: '', heldBenefits: '' })
}

/**
 * Renews the reservation before money is taken. If nothing is used any more, it is freed in the background, which
 * delays nobody.
 */
export async function reserveAgain() {
  const selection = used()
  const isNeeded = isToReserve(selection)
  if (!isNeeded) letReservedGo()
  if (isNeeded || sale.memberDetail) writeBenefits(selection, isNeeded ? await reserveBenefits(selection) : '')
}

/** Updates an outdated reservation: with a coupon entered at payment, fewer points pay than were reserved. */
export async function reserveWhatIsUsed() {
  if (isOutdated()) await reserveAgain()
}

/** Writes the benefits in use and their reservation to where prices, payments and the order read them. */
export function writeBenefits({ coupons, points, rule }: Selection, respondCode: string, t?: Translate) {
  const reserved = coupons.map((coupon): Coupon => ({ ...coupon, respondCode }))
  const lastOfKind = (kind: number) => reserved.filter(({ couponTypeid }) => couponTypeid === kind).pop() ?? null
  const member = sale.memberDetail!
  patch(sale, {
    membershipCoupon: reserved.filter(({ couponTypeid }) => couponTypeid === couponKinds.amount),
    memberDiscountCoupon: lastOfKind(couponKinds.discount),
    fanOrMembersExchangeCoupon: lastOfKind(couponKinds.exchange),
    cashRuleForMember: rule,
    memberDetail: {
      ...member,
      respondCode,
      availableIntegral: subtract(member.backupsAvailableIntegral ?? member.integral, points),
    },
  })
  if (t) sale.integralUse = points > 0 && rule ? integralLine(points, rule, t) : null
}

/** Ends the use of some kinds. What a brand's own member system has reserved of them is freed, each by its own code. */
function endUse(fits: (kind: Kind) => unknown) {
  const cardCode = sale.memberDetail?.cardCode ?? ''
  for (const { benefit } of benefitsInUse((kind) => kind.ofFans && fits(kind))) {
    if (benefit.respondCode) dropReservation({ kind: 'coupon', number: cardCode, code: benefit.respondCode })
  }
  forgetBenefits(fits)
}
export const releaseOutsideCoupons = () => endUse((kind) => kind.isOutside)

/**
 * Frees points and coupons for whichever sale uses them next. What was entered at payment stays, except for a fan's
 * discount coupon.
 */
export function releaseBenefits() {
  const { memberDetail, returnGoodsDatas } = sale
  // In a return the reservation is the sold order's, which has used it: there is nothing to free.
  if (!returnGoodsDatas) letReservedGo()
  endUse((kind) => kind.isReleased)
  const fresh = newSale()
  patch(sale, pick(fresh, reservation))
  if (memberDetail)
    sale.memberDetail = {
      ...memberDetail,
      respondCode: '',
      availableIntegral: memberDetail.backupsAvailableIntegral ?? memberDetail.integral,
    }
}

/** Frees a reservation that may exist although it was never answered. No order has used it. */
export function releaseUnanswered() {
  const { memberDetail, heldBenefits } = sale
  if (memberDetail && heldBenefits === unanswered) dropReservation({ kind: 'benefits', number: memberDetail.cardCode })
}

/** Clears the benefits in use: the next customer has others. */
export function releaseAll() {
  releaseBenefits()
  releaseOutsideCoupons()
}

/**
 * Limits the points in use to what their rule allows and to what is due. Returns how many are left if some were
 * removed.
 */
export function automaticMemberCouponIntegralUse(t: Translate) {
  const { points, rule } = used()
  if (!points || !rule) return undefined
  const maxPoints = mostPoints(rule, Number(order().payamount), points)
  if (maxPoints >= points) return undefined
  sale.integralUse = maxPoints ? integralLine(maxPoints, rule, t) : null
  return maxPoints
}

/** What coupons pay, each kind by a method of its own. */
function couponPayments(currency: Currency): Payment[] {
  return benefitsInUse((kind) => kind.paidAs).flatMap(({ kind, benefit }) => {
    const method = methods().find(({ payTypeid }) => payTypeid === kind.paidAs)
    const worth = Number(benefit.denomination)
    return method && worth > 0
      ? [
          {
            ...paymentOf(method, currency, worth, worth),
            paymentName: benefit.couponName,
            balanceNumber: benefit.couponCode,
          },
        ]
      : []
  })
}

/** What points and coupons pay, each up to what the ones before it have left. They are deducted before any money. */
export function benefitPayments(): Payment[] {
  const { integralUse, returnGoodsDatas } = sale
  // A sold order's benefits are among its payments.
  if (returnGoodsDatas || (!integralUse && !benefitsInUse((kind) => kind.paidAs).length)) return []
  const currency = state.organizationFunctionalCurrency
  const payments = [
    ...(integralUse
      ? [
          {
            ...integralUse,
            currencyName: currency.currencyName,
            payNum: Number(integralUse.payNum),
            amount: Number(integralUse.amount),
            moneyShow: Number(integralUse.moneyShow),
          },
        ]
      : []),
    ...couponPayments(currency),
  ]
  let due = Math.max(0, Number(order().payamount))
  return payments.map((payment) => {
    const amount = Math.min(Number(payment.amount), due)
    due = subtract(due, amount)
    return { ...payment, amount, moneyShow: amount }
  })
}
