import { commodityCalculation, takesDiscount } from './price'
import { couponDiscount } from './benefitKinds'
import type { CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { discountedWorth, partlyDiscounted } from './returnRules'

/** In an exchange, the sold order's discount coupon applies again, but only up to the value of the returned goods. */
export function shareSoldCoupon(lines: CartLine[]): CartLine[] {
  const source = sale.returnGoodsDatas
  if (!source) return lines
  const discount = couponDiscount()
  let remainingWorth = discount < 1 ? discountedWorth(discount, lines, source.detailList) : 0
  return lines.map((line) => {
    if (line.sourceBillNo || line.takesOver || line.qty <= 0) return line
    const worth = line.retailPrice * line.qty
    const covered = takesDiscount(line) ? Math.min(worth, remainingWorth) : 0
    remainingWorth -= covered
    const newDiscount = covered ? partlyDiscounted(discount, worth, covered) : 1
    // Goods that a promotion has priced get a new price from the back end after each change.
    return newDiscount === line.couponDiscount
      ? line
      : commodityCalculation([{ ...line, couponDiscount: newDiscount }])[0]
  })
}
