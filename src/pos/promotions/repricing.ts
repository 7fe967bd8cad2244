import { reactive } from 'vue'
import { dialogs } from '@/platform'
import { benefitsInUse, couponDiscount } from '../cart/benefitKinds'
import { sale } from '../sale/state'
import { changeCart, dropUnpriced, unpriced } from '../cart/cart'
import { isLocked } from '../sale/checkout'
import { MemberPositivePriceCoupons } from '../cart/positivePrice'
import { perLine } from '../sale/perLine'
import { cart, isPromoted, saleTypes, type CartLine } from '../sale/sale'
import { isOn } from '../counter/switches'
import { takesBest } from './offers'
import { GetActBalance } from './balance'
import { askedLines, promotionLine } from './request'
import { soldActivitiesFor } from './soldActivities'
import { staysPlain, takeIn } from './takeIn'

/** The state of the promotion prices: screens show it, and payment waits until they are known. */
export const promotionPrices = reactive({ asking: false, failed: false })

/** Goods of a sold order keep their price, whatever is taken in exchange. */
const isAsked = (line: CartLine) => !line.packageId && !line.sourceBillNo && !staysPlain(line)

/** Whether the prices of this cart depend on promotions at all. Lines of another size cost what the first one did. */
function needsPrices(lines: CartLine[]) {
  if ([saleTypes.group, saleTypes.newSize].includes(sale.currentSalesType) || !lines.some(isAsked)) return false
  return (
    lines.filter(isAsked).some(isPromoted) ||
    (takesBest() && !MemberPositivePriceCoupons() && isOn('isOpenBundleActivity'))
  )
}

const partOf = perLine((line) =>
  [
    line.seq,
    line.skuId,
    line.qty,
    line.saleTypeID,
    line.activiteId,
    line.activiteId1,
    line.retailPrice,
    line.npPrice,
    line.memberPrice,
    line.payamount,
    line.matchRule,
    line.matchRule1,
  ].join(),
)
/** Whether the line's promotion is recalculated with every coupon. */
const hangsOnCoupons = ({ actFirstCouponEnabled }: CartLine) => !!actFirstCouponEnabled

/** Everything that the prices depend on. */
const questionOf = (lines: CartLine[]) =>
  [
    sale.memberDetail?.id,
    sale.memberDetail?.gradeId,
    couponDiscount(),
    lines.some(hangsOnCoupons) && benefitsInUse().map(({ benefit }) => benefit.couponCode),
    sale.currentSalesType,
    ...lines.map(partOf),
  ].join(';')

/** The cart whose prices are known. */
let known = ''
/** Treats the cart's prices as known until it changes, because it was loaded with them. */
export const trustPrices = () => void (known = questionOf(cart()))
let underWay: { question: string; stop: AbortController; done: Promise<void> } | undefined

/** The delay before a request (ms). Requests for a long cart are large: the change is drawn first, and quick taps share one. */
const pause = { first: 20, burst: 150 }

async function ask(question: string, stop: AbortController, isBurst: boolean) {
  await new Promise((resolve) => setTimeout(resolve, isBurst ? pause.burst : pause.first))
  if (stop.signal.aborted) return
  const lines = cart().filter(isAsked)
  const spDellist = await askedLines(lines, promotionLine)
  if (stop.signal.aborted) return
  const returned = await GetActBalance(
    { autoSelectOptimalAct: takesBest() ? 3 : 0, spDellist, ...soldActivitiesFor(cart()) },
    { signal: stop.signal, timeout: 20_000 },
  )
  // An answer for an earlier cart doesn't apply to this one, which has its own request.
  if (stop.signal.aborted || isLocked() || questionOf(cart()) !== question) return
  unpriced.length = 0
  if (returned.length) changeCart((now) => takeIn(returned, now))
  known = questionOf(cart())
}

/**
 * Requests prices for the current cart, once for each change. Only the latest request counts; earlier ones are dropped. If it
 * gets no answer, quantities go back to what was priced, and the reason is thrown.
 */
export async function salesPromotionCalculation(): Promise<void> {
  const lines = cart()
  const question = questionOf(lines)
  if (question === underWay?.question) return underWay.done
  const isBurst = !!underWay
  underWay?.stop.abort()
  underWay = undefined
  // Prices stay once a wallet has paid or an order is under way. Cash can still be given back.
  if (question === known || isLocked() || !needsPrices(lines)) {
    unpriced.length = 0
    return void Object.assign(promotionPrices, { asking: false, failed: false })
  }
  const stop = new AbortController()
  const own = { question, stop, done: ask(question, stop, isBurst) }
  underWay = own
  promotionPrices.asking = true
  try {
    await own.done
    if (underWay === own) promotionPrices.failed = false
  } catch (error) {
    if (underWay !== own) return
    promotionPrices.failed = true
    const typed = cart()
    dropUnpriced()
    // The cashier still has these pieces on the counter, and may be looking elsewhere by now.
    const isKept = (line: CartLine) => cart().some(({ lineId, qty }) => lineId === line.lineId && qty === line.qty)
    const names = new Set(typed.filter((line) => !isKept(line)).map(({ productName }) => productName))
    if (names.size)
      void dialogs.alert(['qtyTakenBack', '活动价没有算出，数量已改回，请重新修改：{0}', [...names].join('、')])
    throw error
  } finally {
    if (underWay === own) {
      underWay = undefined
      promotionPrices.asking = false
    }
  }
}

/** Waits for the prices of the final cart: a piece that is added meanwhile starts a new request. */
export async function knowPrices(): Promise<void> {
  try {
    await salesPromotionCalculation()
  } catch (error) {
    // The request was dropped, because it was outdated.
    if ((error as Error).name !== 'AbortError') throw error
  }
  if (underWay) await knowPrices()
}
