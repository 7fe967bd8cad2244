import { showError, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { toast } from '@/platform'
import { inTime } from '@/scan'
import { changeCart } from '../cart/cart'
import { firstSlot, inFirst, noActivities, secondSlot } from '../cart/activity'
import { atOwnPrice } from '../cart/memberPrice'
import { hasGivenPrice } from '../cart/price'
import { withWholeOrder } from '../cart/wholeOrder'
import { isLocked } from '../sale/checkout'
import { cart, order, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { settledChoice } from './choice'
import { isInquiryActivity, lineActivity } from './lineActivity'
import { offersFor, rule, takesBest, type Offers } from './offers'
import { knowPrices } from './repricing'

/** A line that would have a promotion now, if any were offered: nobody has taken one off it, or typed its price. */
const isOpen = (line: CartLine) =>
  line.qty > 0 && isInquiryActivity(line) && !lineActivity(line) && !line.wantsNoActivity && !hasGivenPrice(line)

/** What is offered for goods, by their SKU. Each is asked about once, and eight at a time. */
async function offersBySku(lines: CartLine[]) {
  const open = [...new Map(lines.map((line) => [line.skuId, line])).values()]
  const found = new Map<number, Offers | undefined>()
  const askOn = async () => {
    for (let line = open.pop(); line; line = open.pop())
      found.set(line.skuId, await offersFor({ ...line, discount: line.backupsDiscount }, line.qty))
  }
  await Promise.all(Array.from({ length: 8 }, askOn))
  return found
}

/**
 * The back end gives its best promotion only to goods that carry none. Where they carry that of the whole order alone, it makes
 * room for the answer, and then stands beside the best one.
 */
async function takeBestAgain() {
  const hasOnlyWholeOrder = (line: CartLine) => isOpen(line) && !!inFirst(line)
  if (!takesBest() || sale.activityReplace || !cart().some(hasOnlyWholeOrder)) return
  changeCart((lines) =>
    lines.map((line) => (hasOnlyWholeOrder(line) ? atOwnPrice({ ...line, ...noActivities() }) : line)),
  )
  try {
    await inTime(knowPrices())
  } finally {
    changeCart((lines) => lines.map(withWholeOrder))
  }
}

/**
 * Some promotions are for members alone. Who joins behind the goods has them as if the goods were scanned now; where the
 * cashier has to choose, a message says so. Without an answer the member stays, and the goods cost what they did: the till
 * waits no longer than for a scanned piece.
 */
export async function offerAgain(t: Translate) {
  const own = order()
  try {
    // The others want no promotion, or have the best one with each answer about the prices.
    if (![0, 1].includes(rule())) return await takeBestAgain()
    const offers = await inTime(offersBySku(cart().filter(isOpen)))
    // The next customer may be served by now.
    if (order() !== own || isLocked()) return
    let toChoose = 0
    changeCart((lines) =>
      lines.map((line) => {
        if (!isOpen(line) || !offers.get(line.skuId)) return line
        const choice = settledChoice({ goods: line, offers: offers.get(line.skuId) })
        if (!choice) toChoose = add(toChoose, line.qty)
        return choice?.[0]
          ? withWholeOrder(atOwnPrice({ ...line, ...firstSlot(choice[0]), ...secondSlot(choice[1]) }))
          : line
      }),
    )
    if (toChoose) toast(t('goodsHaveOffers', '{0} 件商品有活动可选', toChoose))
  } catch (error) {
    showError(error)
  }
}
