import { pick } from '@/common'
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
import { posSale, sale } from '../sale/state'
import { paymentOf, type Currency, type Payment } from '../sale/payment'
import { ParameterHandle } from '../counter/parameters'
import { useTillTexts } from '../counter/texts'
import { methods, order, salesWith } from '../sale/sale'
import { benefitsInUse, forgetBenefits, type Kind } from '../cart/benefitKinds'
import { endOfToday } from './endOfToday'
import { freeLost, letGo } from './lostReservations'
import { integralLine, mostPoints } from './points'

/** What a member wants to use in this sale. */
export interface Selection {
  coupons: Coupon[]
  points: number
  /** How the points become money. */
  rule: CashRule | null
}

/** A member's points, and the reservation that keeps all benefits for this sale. */
const reservation = ['respondCode', 'heldBenefits', 'integralUse', 'cashRuleForMember'] as const

const sameText = ({ coupons, points }: Selection) =>
  [points, ...coupons.map(({ couponCode }) => couponCode).sort()].join('|')
/** A reservation was asked for, and nobody has answered. */
const unanswered = '?'
/** It was refused, and what was reserved before is free already: nothing is. */
const refused = '-'

/** The coupons and points that this sale uses now. */
export function used(): Selection {
  const coupons = [...sale.membershipCoupon, sale.memberDiscountCoupon, sale.fanOrMembersExchangeCoupon].filter(
    (coupon) => coupon !== null,
  )
  return { coupons, points: Number(sale.integralUse?.payNum) || 0, rule: sale.cashRuleForMember }
}
export const isUsed = ({ coupons, points }: Selection) => coupons.length > 0 || points > 0

/** An exchange coupon may belong to nobody: whoever brings it uses it, and it isn't reserved. */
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
    // A reservation without an answer has no code. Whether there is one shows in the member's coupons.
    const now = await searchMember(cardCode, endOfToday())
    if (now?.coupons.some((coupon) => coupon.isOccupied)) await ReleaseCouponByMember(cardCode)
  }
  Object.assign(sale, { respondCode: '', heldBenefits: '' })
}

/**
 * Has the member system keep points and coupons for this sale, so that nobody else can spend them. What was reserved before
 * is free first. A refusal is thrown in the system's own words.
 */
export async function reserveBenefits(selection: Selection): Promise<string> {
  const member = sale.memberDetail!
  await freeReserved(member)
  const { coupons, points, rule } = selection
  const codesOf = (rows: Coupon[]) => rows.map(({ couponCode }) => couponCode)
  const members = coupons.filter((coupon) => !isNobodys(coupon))
  const own = codesOf(members.filter((coupon) => !isReservedApart(coupon) && !isNeverReserved(coupon)))
  const apart = codesOf(members.filter(isReservedApart))
  const occupied = isNeverReserved(rule) ? 0 : points
  if (!own.length && !apart.length && !occupied) return ''
  sale.heldBenefits = unanswered
  try {
    const { isSuccess, respondCode, message } = await IntegralOccupyChange(
      member.cardCode,
      occupied,
      own,
      apart,
      member.thirdMemberDetail?.cardCode ?? null,
    )
    if (!isSuccess) throw new ServerError(message || useTillTexts()('FailedUseCoupon', '使用积分优惠券失败'))
    Object.assign(sale, { respondCode, heldBenefits: sameText(selection) })
    // Only this code frees the points again: it must be on the disk, should the device go out now.
    keepSale()
    void onDisk()
    return respondCode
  } catch (error) {
    if (!mayBeDone(error)) sale.heldBenefits = refused
    throw error
  }
}

/** Something else is reserved than what is used: the order would use up all of it. */
const isOutdated = () => !!sale.heldBenefits && (!!sale.respondCode || isToReserve(used())) && !isReserved(used())

/** Whether all that the customer uses is still reserved, and nothing else: a long talk may have outlived the reservation. */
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

/** What is reserved goes free. Nobody waits for it. */
function letReservedGo() {
  const { memberDetail, respondCode, heldBenefits } = sale
  if (memberDetail && (respondCode || heldBenefits === unanswered))
    letGo({ kind: 'benefits', number: memberDetail.cardCode, code: respondCode || undefined })
  Object.assign(sale, { respondCode: '', heldBenefits: '' })
}

/** Reserves what is used once more, before money is taken. Where nothing is used any more, a silent member system holds up nobody. */
export async function reserveAgain() {
  const selection = used()
  const isNeeded = isToReserve(selection)
  if (!isNeeded) letReservedGo()
  if (isNeeded || sale.memberDetail) writeBenefits(selection, isNeeded ? await reserveBenefits(selection) : '')
}

/** Points follow the prices until the end: with a coupon that comes in at payment fewer of them pay than were reserved. */
export async function reserveWhatIsUsed() {
  if (isOutdated()) await reserveAgain()
}

/** Notes what is used, with its reservation, where prices, payments and the order read it. */
export function writeBenefits({ coupons, points, rule }: Selection, respondCode: string, t?: Translate) {
  const reserved = coupons.map((coupon): Coupon => ({ ...coupon, respondCode }))
  const last = (kind: number) => reserved.filter(({ couponTypeid }) => couponTypeid === kind).pop() ?? null
  const member = sale.memberDetail!
  Object.assign(sale, {
    membershipCoupon: reserved.filter(({ couponTypeid }) => couponTypeid === couponKinds.amount),
    memberDiscountCoupon: last(couponKinds.discount),
    fanOrMembersExchangeCoupon: last(couponKinds.exchange),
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
    if (benefit.respondCode) letGo({ kind: 'coupon', number: cardCode, code: benefit.respondCode })
  }
  forgetBenefits(fits)
}
export const releaseOutsideCoupons = () => endUse((kind) => kind.isOutside)

/** Frees points and coupons for whoever wants them next. What was entered at payment stays. */
export function releaseBenefits() {
  const { memberDetail, returnGoodsDatas } = sale
  // In a return the reservation is the sold order's, which has used it: there is nothing to free.
  if (!returnGoodsDatas) letReservedGo()
  endUse((kind) => kind.isReleased)
  const fresh = posSale()
  Object.assign(sale, pick(fresh, reservation))
  if (memberDetail)
    sale.memberDetail = {
      ...memberDetail,
      respondCode: '',
      availableIntegral: memberDetail.backupsAvailableIntegral ?? memberDetail.integral,
    }
}

/** Frees what may be reserved without an answer. No order has used it. */
export function releaseUnanswered() {
  const { memberDetail, heldBenefits } = sale
  if (memberDetail && heldBenefits === unanswered) letGo({ kind: 'benefits', number: memberDetail.cardCode })
}

/** Nothing that the customer uses stays: the next one has others. */
export function releaseAll() {
  releaseBenefits()
  releaseOutsideCoupons()
}

/** Points follow the cart: no more than its rule allows, and than is due. Answers how many are left when some went. */
export function automaticMemberCouponIntegralUse(t: Translate) {
  const { points, rule } = used()
  if (!points || !rule) return undefined
  const most = mostPoints(rule, Number(order().payamount), points)
  if (most >= points) return undefined
  sale.integralUse = most ? integralLine(most, rule, t) : null
  return most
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

/** What points and coupons pay, each up to what is due then. They go before all money. */
export function benefitPayments(): Payment[] {
  const { integralUse, returnGoodsDatas } = sale
  // A sold order's benefits come with its payments.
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
