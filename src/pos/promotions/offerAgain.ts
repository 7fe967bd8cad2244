import { reasonOf, showError, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { toast } from '@/platform'
import { withTimeLimit } from '@/scan'
import { changeCart } from '../cart/cart'
import { firstSlot, firstActivity, isSameActivity, noActivities, secondSlot, type Activity } from '../cart/activity'
import { atOwnPrice } from '../cart/memberPrice'
import { hasGivenPrice } from '../cart/price'
import { withWholeOrder } from '../cart/wholeOrder'
import { isLocked } from '../sale/checkout'
import { cart, order, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { settledChoice } from './choice'
import { isInquiryActivity, lineActivity } from './lineActivity'
import { noteOffered, offeredSoFar, offersFor, rule, takesBest, type Offers } from './offers'
import { awaitPrices } from './repricing'

/** A line that may have a promotion: nobody has taken one off it, or typed its price. */
const takesOffers = (line: CartLine) =>
  line.qty > 0 && isInquiryActivity(line) && !line.wantsNoActivity && !hasGivenPrice(line)
/** A line that would have a promotion now, if any were offered. */
const isOpen = (line: CartLine) => takesOffers(line) && !lineActivity(line)

/**
 * The promotions offered for goods, by SKU. Each SKU is requested once, eight at a time. Answers that arrive in time count,
 * even if others fail; `newActivities` are those that the cashier couldn't choose before.
 */
async function offersBySku(lines: CartLine[]) {
  const remainingLines = [...new Map(lines.map((line) => [line.skuId, line])).values()]
  const found = new Map<number, Offers & { newActivities: Activity[] }>()
  let failure: unknown
  let isOver = false
  const fail = (error: unknown) => void (failure ??= error)
  async function ask(line: CartLine) {
    const offeredBefore = offeredSoFar(line.skuId)
    const offers = await offersFor({ ...line, discount: line.backupsDiscount }, line.qty)
    // Late answers are ignored: the next card requests them again.
    if (isOver) return noteOffered(line.skuId, offeredBefore)
    const newActivities =
      offers?.activities.filter((one) => !offeredBefore.some((other) => isSameActivity(one, other))) ?? []
    if (offers) found.set(line.skuId, { ...offers, newActivities })
  }
  const askOn = async () => {
    for (let line = remainingLines.pop(); line; line = remainingLines.pop()) await ask(line).catch(fail)
  }
  await withTimeLimit(Promise.all(Array.from({ length: 8 }, askOn))).catch(fail)
  isOver = true
  remainingLines.length = 0
  return { found, failure }
}

/**
 * The back end gives its best promotion only to goods that have none. If goods only have that of the whole order, it is
 * removed until the answer, and then added beside the best one.
 */
async function takeBestAgain() {
  const hasOnlyWholeOrder = (line: CartLine) => isOpen(line) && !!firstActivity(line)
  if (!takesBest() || sale.activityReplace || !cart().some(hasOnlyWholeOrder)) return
  changeCart((lines) =>
    lines.map((line) => (hasOnlyWholeOrder(line) ? atOwnPrice({ ...line, ...noActivities() }) : line)),
  )
  try {
    await withTimeLimit(awaitPrices())
  } finally {
    changeCart((lines) => lines.map(withWholeOrder))
  }
}

/**
 * Some promotions are for members alone. A member who joins after the goods gets them as if the goods were scanned now. Where
 * the cashier has to choose, or may choose something new, a message says so. Without an answer the member stays, and the goods
 * cost what they did: the till waits no longer than for a scanned piece.
 */
export async function offerAgain(t: Translate) {
  const orderBefore = order()
  try {
    // The others want no promotion, or have the best one with each answer about the prices.
    if (![0, 1].includes(rule())) return await takeBestAgain()
    const { found, failure } = await offersBySku(cart().filter(takesOffers))
    // The next customer may be served by now.
    if (order() !== orderBefore || isLocked()) return
    let toChoose = 0
    changeCart((lines) =>
      lines.map((line) => {
        const offers = found.get(line.skuId)
        if (!offers || !takesOffers(line)) return line
        const current = lineActivity(line)
        // A promotion that a line has stays: only the cashier knows which one the customer was told.
        if (current) {
          if (offers.newActivities.some((one) => !isSameActivity(one, current))) toChoose = add(toChoose, line.qty)
          return line
        }
        const choice = settledChoice({ goods: line, offers })
        if (!choice) toChoose = add(toChoose, line.qty)
        return choice?.[0]
          ? withWholeOrder(atOwnPrice({ ...line, ...firstSlot(choice[0]), ...secondSlot(choice[1]) }))
          : line
      }),
    )
    // A second message would take the place of this one.
    if (toChoose)
      toast(
        [t('goodsHaveOffers', '{0} 件商品有活动可选', toChoose), failure && reasonOf(failure)]
          .filter(Boolean)
          .join(' · '),
      )
    else if (failure) throw failure
  } catch (error) {
    showError(error)
  }
}
