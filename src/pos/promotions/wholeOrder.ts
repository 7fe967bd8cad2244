import { ref, watch } from 'vue'
import { call } from '@/api'
import { orNothing } from '@/changes'
import { patch } from '@/common'
import { discountCoupon } from '../cart/benefitKinds'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { cart, salesWith, saleTypes, type CartLine } from '../sale/sale'
import { isOn } from '../counter/switches'
import { perLine } from '../sale/perLine'
import {
  firstSlot,
  firstActivity,
  secondActivity,
  isSameActivity,
  noActivities,
  secondSlot,
  type Activity,
} from '../cart/activity'
import { atOwnPrice } from '../cart/memberPrice'
import { fitsWholeOrder, withWholeOrder } from '../cart/wholeOrder'
import { buildRequestLines, promotionLine, promotionRequest } from './request'

export const wholeOrderActivity = () => sale.wholeOrderActivity
/** The promotions of the whole order that this cart satisfies. */
export const satisfiedActivities = () => sale.wholeHasBeenSatisfiedlist

/** Whether a line gets its part of the whole order's promotion. */
export const wholeOrderIsMet = (line: CartLine) =>
  (!!line.matchRule && isSameActivity(firstActivity(line), wholeOrderActivity())) ||
  (!!line.matchRule1 && isSameActivity(secondActivity(line), wholeOrderActivity()))

function without(line: CartLine, activity: Activity): CartLine {
  // Goods that this promotion made cheaper keep their price, and the cart shows when nothing allows that any more.
  if (line.saleTypeID === saleTypes.gift || line.sourceBillNo) return line
  // The next answer gives a line the price of its own promotion only where it meets that.
  if (isSameActivity(secondActivity(line), activity)) return atOwnPrice({ ...line, ...secondSlot() })
  if (!isSameActivity(firstActivity(line), activity)) return line
  const own = line.replacedActivity
  return atOwnPrice({
    ...line,
    replacedActivity: undefined,
    ...(own ? { ...firstSlot(own), ...secondSlot() } : noActivities()),
  })
}

/** Takes a promotion for the whole order, or none. */
export function selectWholeOrderActivity(activity?: Activity) {
  const activityBefore = wholeOrderActivity()
  changeCart((lines) => {
    const strippedLines = activityBefore ? lines.map((line) => without(line, activityBefore)) : lines
    sale.wholeOrderActivity = activity ?? null
    return strippedLines.map(withWholeOrder)
  })
}

/** The numbers of all that the cashier could choose for this order so far, whether or not it still holds. */
const offeredActivityIds = new Set<number>()

export function forgetWholeOrder() {
  offeredActivityIds.clear()
  patch(sale, { wholeOrderActivity: null, activityReplace: false })
}

const askedLine = perLine((line) => ({ ...promotionLine(line), filterJson: '' }))

let latestRequestNo = 0
/** The state of the request for promotions of the whole order: without an answer there may be some. */
export const wholeOrderQuestion = ref<'answered' | 'open' | 'unanswered'>('answered')

async function ask(lines: CartLine[]) {
  const requestNo = ++latestRequestNo
  sale.wholeHasBeenSatisfiedlist = []
  wholeOrderQuestion.value = 'answered'
  if (!isOn('isOpenWholeActivity') || discountCoupon() || !salesWith.pricePlans.includes(sale.currentSalesType)) return
  const soldLines = lines.filter(
    (line) => !line.packageId && line.qty > 0 && !salesWith.returnedLines.includes(line.saleTypeID),
  )
  if (!soldLines.length) return
  wholeOrderQuestion.value = 'open'
  const spDellist = await buildRequestLines(soldLines, askedLine)
  const request = promotionRequest({ activiteyTypeId: 2, isReplace: sale.activityReplace, spDellist })
  try {
    const path = 'SalesPromotion/GetBestWholeAct'
    const asked = call.post<{ activityInfos?: Activity[] } | null>('mcOuPrice', path, request, { quiet: true })
    const answer = await orNothing(asked)
    if (requestNo !== latestRequestNo) return
    wholeOrderQuestion.value = 'answered'
    sale.wholeHasBeenSatisfiedlist = answer?.activityInfos ?? []
    for (const { activityId } of satisfiedActivities()) offeredActivityIds.add(activityId)
  } catch {
    // Nobody waits for them; the cart says that they are missing.
    if (requestNo !== latestRequestNo) return
    wholeOrderQuestion.value = 'unanswered'
    lastRequest = undefined
  }
}

/** All on which the promotions of the whole order depend: as long as it is the same, nobody has to ask again. */
const subject = () => [sale.commodityCollectionData, sale.memberDetail, sale.activityReplace]
let lastRequest: { about: ReturnType<typeof subject>; answer: Promise<void> } | undefined

/** Asks which promotions of the whole order the cart satisfies. Only the latest answer stands. */
export function GetBestWholeAct(lines: CartLine[]) {
  lastRequest = { about: subject(), answer: ask(lines) }
  return lastRequest.answer
}

/** Asks for the promotions of the whole order, but only once for the cart as it is. */
const askOnce = () =>
  lastRequest && subject().every((part, at) => part === lastRequest!.about[at])
    ? lastRequest.answer
    : GetBestWholeAct(cart())

/**
 * A cashier who settles right after the last piece hasn't seen the promotions that it adds. Returns whether there are new
 * ones to choose from. The wait is short: the sale is worth more than its promotion.
 */
export async function bringsOffers() {
  const before = new Set(offeredActivityIds)
  await Promise.race([askOnce(), new Promise((resolve) => setTimeout(resolve, 3000))])
  const isNew = satisfiedActivities().some(({ activityId }) => !before.has(activityId))
  return isNew && !wholeOrderActivity() && cart().some(fitsWholeOrder)
}

/** Asks one second after the last change, for as long as a till is open. */
export function followWholeOrder() {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = watch(
    subject,
    () => {
      clearTimeout(timer)
      timer = setTimeout(() => void askOnce(), 1000)
    },
    { immediate: true },
  )
  return () => {
    clearTimeout(timer)
    latestRequestNo++
    lastRequest = undefined
    stop()
  }
}

/** Sets whether the whole order's promotion replaces the lines' own, also if it is chosen already. */
export function replaceActivities(isReplacing: boolean) {
  sale.activityReplace = isReplacing
  const chosen = wholeOrderActivity()
  if (chosen) selectWholeOrderActivity(chosen)
}
