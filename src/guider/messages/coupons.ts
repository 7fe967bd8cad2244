import type { Translate } from '@/api'
import { isKnownDate, tenthsText, utcTime } from '@/common'
import type { GuideCoupon } from '../requests/assumed'

/** The discount: an amount, or a part of the price. Other coupons have no such value. */
export function valueText({ couponTypeid, discount, denomination }: GuideCoupon) {
  if (Number(couponTypeid) === 2) return `${tenthsText(discount)}折`
  return Number(couponTypeid) === 1 ? `￥${denomination}` : ''
}

/** The least purchase for which it can be used. */
export function thresholdText({ expdImited, expdAmount, expdQty, expdImitedStr }: GuideCoupon, t: Translate) {
  if (!expdImited) return expdImitedStr === '无限制' ? t('NoAmountThreshold', '无金额门槛') : expdImitedStr
  if (expdAmount > 0) return t('Morethan', '满') + expdAmount + t('Yuanavailable', '元可用')
  return expdQty > 0 ? t('Morethan', '满') + expdQty + t('jianAvailable', '件可用') : expdImitedStr
}

/** "2026.03.05-2026.04.30", "2026.03.05-" without an end, or what the service says of a coupon without fixed days. */
export const validityText = ({ effectiveStart, effectiveEnd, effectiveTimeStr }: GuideCoupon) =>
  isKnownDate(effectiveStart)
    ? `${utcTime(effectiveStart)}-${isKnownDate(effectiveEnd) ? utcTime(effectiveEnd) : ''}`
    : (effectiveTimeStr ?? '')
