import { firstSlot, firstActivity, secondActivity, isSameActivity, secondSlot, type Activity } from './activity'
import { MemberPositivePriceCoupons } from './regularPrice'
import { salesWith, saleTypes, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'

export const isOfWholeOrder = (activity?: Activity) => activity?.activityTypeId === 2

/**
 * Whether a promotion of the whole order can apply to a line. None does while a coupon sells goods at their regular
 * price.
 */
export const fitsWholeOrder = (line: CartLine) =>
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
  if (
    !activity ||
    !fitsWholeOrder(line) ||
    isSameActivity(firstActivity(line), activity) ||
    isSameActivity(secondActivity(line), activity)
  )
    return line
  const replacedActivity = firstActivity(line)
  if (sale.activityReplace) return { ...line, replacedActivity, ...firstSlot(activity), ...secondSlot() }
  if (!replacedActivity) return { ...line, replacedActivity, ...firstSlot(activity) }
  return secondActivity(line) ? line : { ...line, ...secondSlot(activity) }
}
