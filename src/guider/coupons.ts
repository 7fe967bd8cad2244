import type { Translate } from '@/api'
import { spanText } from '@/common'
import type { GuideCoupon } from './assumed'

/** 0.85 of the price is "8.5折". */
export const discountText = (discount: number) => String(Math.round(discount * 1000) / 100)

/** The discount: an amount, or a part of the price. Other coupons have no such value. */
export function valueText({ couponTypeid, discount, denomination }: GuideCoupon) {
  if (Number(couponTypeid) === 2) return `${discountText(discount)}折`
  return Number(couponTypeid) === 1 ? `￥${denomination}` : ''
}

/** The least purchase for which it can be used. */
export function thresholdText({ expdImited, expdAmount, expdQty, expdImitedStr }: GuideCoupon, t: Translate) {
  if (!expdImited) return expdImitedStr === '无限制' ? t('NoAmountThreshold', '无金额门槛') : expdImitedStr
  if (expdAmount > 0) return t('Morethan', '满') + expdAmount + t('Yuanavailable', '元可用')
  return expdQty > 0 ? t('Morethan', '满') + expdQty + t('jianAvailable', '件可用') : expdImitedStr
}

export const validityText = ({ effectiveStart, effectiveEnd, effectiveTimeStr }: GuideCoupon) =>
  effectiveStart && effectiveEnd ? spanText([effectiveStart, effectiveEnd]) : (effectiveTimeStr ?? '')
