import { firstSlot, inFirst, inSecond, isSame, secondSlot, type Activity } from './activity'
import { MemberPositivePriceCoupons } from './positivePrice'
import { salesWith, saleTypes, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'

export const isOfWholeOrder = (activity?: Activity) => activity?.activityTypeId === 2

const takesPart = (line: CartLine) =>
  !line.packageId &&
  !line.sourceBillNo &&
  !line.isPositivePrice &&
  line.typedPrice === undefined &&
  line.qty > 0 &&
  line.saleTypeID !== saleTypes.gift &&
  !salesWith.returnedLines.includes(line.saleTypeID)

/** A line with the promotion of its order: beside its own, or in its place. */
export function withWholeOrder(line: CartLine): CartLine {
  const activity = sale.wholeOrderActivity
  // Some coupons ask for regular prices: no promotion holds beside them.
  if (
    !activity ||
    MemberPositivePriceCoupons() ||
    !takesPart(line) ||
    isSame(inFirst(line), activity) ||
    isSame(inSecond(line), activity)
  )
    return line
  if (sale.activityReplace) return { ...line, ...firstSlot(activity), ...secondSlot() }
  if (!inFirst(line)) return { ...line, ...firstSlot(activity) }
  return inSecond(line) ? line : { ...line, ...secondSlot(activity) }
}
