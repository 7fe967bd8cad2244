import type { Translate } from '@/api'
import { add, multiply } from '@/common/posArithmetic'

/** An offer for points: a coupon, or a bag of them. */
export interface Offer {
  id: number
  tacticId: number
  couponId?: number
  couponBagId?: number
  couponName?: string
  couponBagName?: string
  groupId: number
  /** The points for one piece, and the money besides. */
  integral: number
  extraAmount: number
  /** Pieces that are left. */
  qty: number
  maxQty: number
  perMaxData?: { cycleType: number; perMaxQty: number }[] | null
  platformCode?: string
  number: number
}

/** 1 coupons, 2 bags of them. */
export type OfferKind = 1 | 2

/** The limits by month, year and person: the first that an offer has counts. */
const cycles: [cycleType: number, key: string, text: string][] = [
  [2, 'NewSerI4Para150', '每月限兑{0}'],
  [3, 'NewSerI4Para149', '每年限兑{0}'],
  [1, 'PerPersonLimitNum', '每人限兑{0}'],
]

/** How many a member may have, and the text for this limit. */
export function memberLimit(
  { maxQty, perMaxData }: Pick<Offer, 'maxQty' | 'perMaxData'>,
  t: Translate,
): { limit: number; text: string } {
  if (!perMaxData?.length) return { limit: maxQty, text: t('PerPersonLimitNum', '每人限兑{0}', `：${maxQty}`) }
  for (const [cycleType, key, text] of cycles) {
    const found = perMaxData.find((one) => one.cycleType === cycleType)
    if (found) return { limit: found.perMaxQty, text: t(key, text, `：${found.perMaxQty}`) }
  }
  return { limit: Infinity, text: '' }
}

const mostAtOnce = 10
export const mostOf = (offer: Pick<Offer, 'qty' | 'maxQty' | 'perMaxData'>, t: Translate) =>
  Math.max(1, Math.min(offer.qty, memberLimit(offer, t).limit, mostAtOnce))

/** Why there can't be one more, or nothing. */
export function moreFault(offer: Pick<Offer, 'number' | 'qty' | 'maxQty' | 'perMaxData'>, t: Translate) {
  if (offer.number >= offer.qty) return t('notEnoughVouchers', '剩余库存不足')
  if (offer.number >= memberLimit(offer, t).limit) return t('beyondVoucherLimit', '超过每人限兑数量')
  return offer.number >= mostAtOnce ? t('atMostTenVouchers', '卡券/券包每次兑换数量不能大于10个') : undefined
}

export const nameOf = ({ couponName, couponBagName }: Offer) => couponName ?? couponBagName ?? ''

/** The totals of the chosen offers. */
export const totalsOf = (offers: Pick<Offer, 'number' | 'integral' | 'extraAmount'>[]) =>
  offers.reduce(
    (sum, { number, integral, extraAmount }) => ({
      totalCardNumber: sum.totalCardNumber + number,
      totalIntegral: add(sum.totalIntegral, multiply(number, integral)),
      totalMoney: add(sum.totalMoney, multiply(number, extraAmount)),
    }),
    { totalCardNumber: 0, totalIntegral: 0, totalMoney: 0 },
  )
