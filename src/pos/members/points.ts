import { FMONEY, thousandFilter } from '@/common'
import { divide, multiply } from '@/common/posArithmetic'
import type { Translate } from '@/api'
import type { CashRule, Coupon } from '@/members'

/** Rounds half up, without binary rounding errors. */
export const roundHalfUp = (value: number) => Math.round(Number(value.toFixed(10)))

/** How many points one order may take by a rule. */
export function subscriptionRatio(
  { integral, cashAmount, limitTypeid, limitDown, limitUp }: CashRule,
  payamount: number,
) {
  const perYuan = divide(integral || 0, cashAmount)
  const points = (limit: number) =>
    limitTypeid === 2 ? Math.abs(multiply(multiply(limit / 100, payamount), perYuan)) : multiply(limit, perYuan)
  return { down: roundHalfUp(points(limitDown)), up: roundHalfUp(points(limitUp)) }
}

/**
 * The fewest points that are valid both here and at payment, which calculates differently and doesn't round an amount
 * (`pointsRangeFault`).
 */
function fewestPoints(rule: CashRule, payamount: number) {
  const { down } = subscriptionRatio(rule, payamount)
  const exact = multiply(rule.limitDown, divide(rule.integral || 0, rule.cashAmount))
  return rule.limitTypeid === 2 ? down : Math.ceil(Number(exact.toFixed(10)))
}

/** What points are worth. A rule without points has no rate. */
export function computingIntegral(points: number, { integral, cashAmount }: CashRule) {
  const payRate = integral ? divide(cashAmount, integral) : 0
  return { payRate, amount: roundHalfUp(multiply(multiply(points, payRate), 100)) / 100 }
}

/** The most that a member can use for an order: a multiple where the rule wants one, and no more than is due. */
export function mostPoints(rule: CashRule, payamount: number, available: number) {
  if (payamount < rule.abovePayamount || !rule.integral) return 0
  const { up } = subscriptionRatio(rule, payamount)
  const step = rule.limitIntegralAble && rule.limitIntegral ? rule.limitIntegral : 1
  const maxPoints =
    Math.floor(
      Math.min(up, available, Math.floor(multiply(payamount, divide(rule.integral, rule.cashAmount)))) / step,
    ) * step
  return maxPoints >= fewestPoints(rule, payamount) ? Math.max(maxPoints, 0) : 0
}

const baseText = ({ limitIntegral = 0 }: CashRule, t: Translate) =>
  t('PointsRedemptionBase', '积分兑换基数 {0}', limitIntegral)

/** A rule in words. */
export function cashOutReminder(rule: CashRule, payamount: number, t: Translate) {
  const { up } = subscriptionRatio(rule, payamount)
  const text = t(
    'CashRuleReminder',
    '{0}积分可抵现{1}元；积分兑换上限{2}、下限{3}、最低消费金额{4}',
    thousandFilter(rule.integral ?? 0),
    thousandFilter(rule.cashAmount),
    thousandFilter(up),
    thousandFilter(fewestPoints(rule, payamount)),
    thousandFilter(rule.abovePayamount),
  )
  return rule.limitIntegralAble && rule.limitIntegral ? `${text}，${baseText(rule, t)}` : text
}

/** Why so many points can't be used, or nothing. The first reason counts. */
export function pointsFault(
  points: number,
  rule: CashRule,
  { payamount, coupons }: { payamount: number; coupons: Coupon[] },
  t: Translate,
): string | undefined {
  if (coupons.some((coupon) => coupon.integralDeductionDisabled))
    return t('CouponsNotAllowPointsRedeemed', '使用的券不允许积分抵现')
  if (rule.limitIntegralAble && rule.limitIntegral && points % rule.limitIntegral) return baseText(rule, t)
  if (payamount < rule.abovePayamount)
    return t('FulConsumption', '消费金额满{0}才能使用积分！', FMONEY(rule.abovePayamount, 2))
  const { up } = subscriptionRatio(rule, payamount)
  const down = fewestPoints(rule, payamount)
  if (points < down || points > up) return t('PointsExchangeRange', '积分兑换范围不满足{0}积分', `${down}-${up}`)
  return undefined
}

/** Points as a payment. */
export function integralLine(points: number, rule: CashRule, t: Translate) {
  const { payRate, amount } = computingIntegral(points, rule)
  const text = amount.toFixed(2)
  return {
    payNum: String(points),
    amount: text,
    moneyShow: text,
    payRate,
    payTypeid: 6,
    paymentCode: 'integral',
    paymentName: t('integral', '积分'),
    platformCode: rule.platformCode ?? '',
    currencyId: 0,
    paymentId: 0,
    isJoinPayamountCalc: false,
    isUnionManual: true,
    isUnionPayFail: false,
    currencyOperator: '',
    out_trade_no: '',
    transNo: '',
    trade_Date: '',
    remark: '',
  }
}
export type PointsPayment = ReturnType<typeof integralLine>
