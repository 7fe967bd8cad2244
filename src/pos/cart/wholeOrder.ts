import { firstSlot, inFirst, inSecond, isSame, secondSlot, type Activity } from './activity'
import { MemberPositivePriceCoupons } from './positivePrice'
import { salesWith, saleTypes, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'

export const isOfWholeOrder = (activity?: Activity) => activity?.activityTypeId === 2

/**
 * Whether a promotion of the whole order can apply to a line. None does while a coupon sells goods at their regular
 * price.
 */
export const takesPart = (line: CartLine) =>
  !MemberPositivePriceCoupons() &&
  !line.packageId &&
  !line.sourceBillNo &&
  !line.isPositivePrice &&
  line.typedPrice === undefined &&
  line.heldPrice === undefined &&
  line.qty > 0 &&
  line.saleTypeID !== saleTypes.gift &&
  !salesWith.returnedLines.includes(line.saleTypeID)

/** A line with the promotion of the whole order, beside its own or in its place. */
export function withWholeOrder(line: CartLine): CartLine {
  const activity = sale.wholeOrderActivity
  if (!activity || !takesPart(line) || isSame(inFirst(line), activity) || isSame(inSecond(line), activity)) return line
  if (sale.activityReplace) return { ...line, ...firstSlot(activity), ...secondSlot() }
  if (!inFirst(line)) return { ...line, ...firstSlot(activity) }
  return inSecond(line) ? line : { ...line, ...secondSlot(activity) }
}
