import { total } from '../engine/views'
import { refuse, type Fields } from '../service'
import { lineStep } from '../till/rounding'
import { sizeExchange } from '../till/saleTypes'
import type { World } from '../world'
import { fanCoupons } from './outsideCoupons'
import { members } from './people'

/** What the goods of an order cost before a discount coupon took its part, and how many of them cost anything. */
function soldFor({ detailList }: Fields, discount: number) {
  const soldLines = (detailList as Fields[]).filter(({ qty, payamount }) => Number(qty) > 0 && Number(payamount) > 0)
  const prices = soldLines.map((line) => {
    const isDiscounted = !(line.matchRule || line.matchRule1) || line.isDiscountCoupon
    return { price: Number(line.payamount) / (isDiscounted ? discount : 1) }
  })
  return { sum: total(prices, 'price'), pieces: total(soldLines, 'qty') }
}

/**
 * The coupons of an order that require more goods than it has. After a return, only the coupons that pay for the rest
 * count; an exchange for another size is no new sale.
 */
export function belowTerms(world: World, order: Fields): string[] {
  const [lines, payments, coupons] = [order.detailList, order.scPayList ?? [], order.couponList ?? []] as Fields[][]
  if (Number(order.saleTypeId) === sizeExchange) return []
  const comesBack = lines.some(({ qty, sourceBillNo }) => Number(qty) < 0 && sourceBillNo)
  const usedCoupons = [...members(world).flatMap((member) => member.coupons), ...fanCoupons(world)].filter(
    ({ couponCode }) =>
      comesBack
        ? payments.some(({ balanceNumber, amount }) => balanceNumber === couponCode && Number(amount) > 0)
        : coupons.some((coupon) => coupon.couponCode === couponCode),
  )
  const discount = comesBack ? undefined : usedCoupons.find(({ couponTypeid }) => couponTypeid === 2)?.discount
  const { sum, pieces } = soldFor(order, discount ?? 1)
  return usedCoupons
    .filter(({ expdImited, expdAmount = 0, expdQty = 0 }) =>
      // Each line was rounded after the discount, so a small difference is allowed.
      !expdImited ? false : expdAmount ? sum + lineStep(world) * lines.length < expdAmount : pieces < expdQty,
    )
    .map(({ couponName }) => couponName)
}

export function mustMeetTerms(world: World, order: Fields) {
  const [name] = belowTerms(world, order)
  if (name) refuse(`未满足优惠券 ${name} 的使用条件`)
}
