import { ref, watch } from 'vue'
import { call } from '@/api'
import { orNothing } from '@/changes'
import { discountCoupon } from '../cart/benefitKinds'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { cart, salesWith, saleTypes, type CartLine } from '../sale/sale'
import { isOn } from '../counter/switches'
import { perLine } from '../sale/perLine'
import { firstSlot, inFirst, inSecond, isSame, noActivities, secondSlot, type Activity } from '../cart/activity'
import { atOwnPrice } from '../cart/memberPrice'
import { withWholeOrder } from '../cart/wholeOrder'
import { askedLines, promotionLine, promotionRequest } from './request'

export const wholeOrderActivity = () => sale.wholeOrderActivity
/** The promotions of the whole order that this cart satisfies. */
export const satisfiedActivities = () => sale.wholeHasBeenSatisfiedlist

/** Whether a line gets its part of the whole order's promotion. */
export const wholeOrderIsMet = (line: CartLine) =>
  (!!line.matchRule && isSame(inFirst(line), wholeOrderActivity())) ||
  (!!line.matchRule1 && isSame(inSecond(line), wholeOrderActivity()))

function without(line: CartLine, activity: Activity): CartLine {
  // What was bought cheaper by it keeps its price, and the cart says when nothing allows that any more.
  if (line.saleTypeID === saleTypes.gift) return line
  if (isSame(inSecond(line), activity)) return { ...line, ...secondSlot() }
  if (!isSame(inFirst(line), activity)) return line
  const own = sale.replacedActivities[line.lineId]
  // Nobody asks for the price of a line that has no promotion left.
  return own ? { ...line, ...firstSlot(own), ...secondSlot() } : atOwnPrice({ ...line, ...noActivities() })
}

/** Takes a promotion for the whole order, or none. */
export function selectWholeOrderActivity(activity?: Activity) {
  const before = wholeOrderActivity()
  changeCart((lines) => {
    const free = before ? lines.map((line) => without(line, before)) : lines
    sale.replacedActivities =
      activity && sale.activityReplace
        ? Object.fromEntries(free.flatMap((line) => (inFirst(line) ? [[line.lineId, inFirst(line)!]] : [])))
        : {}
    sale.wholeOrderActivity = activity ?? null
    return free.map(withWholeOrder)
  })
}

export const forgetWholeOrder = () =>
  void Object.assign(sale, { wholeOrderActivity: null, replacedActivities: {}, activityReplace: false })

const askedLine = perLine((line) => ({ ...promotionLine(line), filterJson: '' }))

let latest = 0
/** There may be promotions of the whole order: the question for them got no answer. */
export const wholeOrderIsUnknown = ref(false)

/** Asks which promotions of the whole order the cart satisfies. Only the latest answer stands. */
export async function GetBestWholeAct(lines: CartLine[]) {
  const own = ++latest
  sale.wholeHasBeenSatisfiedlist = []
  wholeOrderIsUnknown.value = false
  if (!isOn('isOpenWholeActivity') || discountCoupon() || !salesWith.pricePlans.includes(sale.currentSalesType)) return
  const sold = lines.filter(
    (line) => !line.packageId && line.qty > 0 && !salesWith.returnedLines.includes(line.saleTypeID),
  )
  if (!sold.length) return
  const spDellist = await askedLines(sold, askedLine)
  const request = promotionRequest({ activiteyTypeId: 2, isReplace: sale.activityReplace, spDellist })
  try {
    const path = 'SalesPromotion/GetBestWholeAct'
    const asked = call.post<{ activityInfos?: Activity[] } | null>('mcOuPrice', path, request, { quiet: true })
    const found = await orNothing(asked)
    if (own === latest) sale.wholeHasBeenSatisfiedlist = found?.activityInfos ?? []
  } catch {
    // Nobody waits for them; the cart says that they are missing.
    if (own === latest) wholeOrderIsUnknown.value = true
  }
}

/** Asks a quiet second after the last change, for as long as a till is open. */
export function followWholeOrder() {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = watch(
    [() => sale.commodityCollectionData, () => sale.memberDetail, () => sale.activityReplace],
    () => {
      clearTimeout(timer)
      timer = setTimeout(() => void GetBestWholeAct(cart()), 1000)
    },
    { immediate: true },
  )
  return () => {
    clearTimeout(timer)
    latest++
    stop()
  }
}

/** Whether the whole order's promotion takes the place of the lines' own: also one that is chosen already. */
export function replaceActivities(isReplacing: boolean) {
  sale.activityReplace = isReplacing
  const chosen = wholeOrderActivity()
  if (chosen) selectWholeOrderActivity(chosen)
}
