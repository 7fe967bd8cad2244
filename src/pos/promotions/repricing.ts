import { reactive } from 'vue'
import { patch } from '@/common'
import { dialogs } from '@/platform'
import { benefitsInUse, couponDiscount } from '../cart/benefitKinds'
import { sale } from '../sale/state'
import { changeCart, dropUnpriced, unpriced } from '../cart/cart'
import { isLocked } from '../sale/checkout'
import { MemberPositivePriceCoupons } from '../cart/regularPrice'
import { perLine } from '../sale/perLine'
import { cart, isPromoted, saleTypes, type CartLine } from '../sale/sale'
import { isOn } from '../counter/switches'
import { takesBest } from './offers'
import { GetActBalance } from './fetchPrices'
import { buildRequestLines, promotionLine } from './request'
import { soldActivitiesFor } from './soldActivities'
import { staysPlain, withPromotionPrices } from './withPromotionPrices'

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
let pricedQuestion = ''
/** Treats the cart's prices as known until it changes, because it was loaded with them. */
export const trustPrices = () => void (pricedQuestion = questionOf(cart()))
let currentRequest: { question: string; stop: AbortController; done: Promise<void> } | undefined

/** The delay before a request (ms). Requests for a long cart are large: the change is drawn first, and quick taps share one. */
const pause = { first: 20, burst: 150 }

async function ask(question: string, stop: AbortController, isBurst: boolean) {
  await new Promise((resolve) => setTimeout(resolve, isBurst ? pause.burst : pause.first))
  if (stop.signal.aborted) return
  const lines = cart().filter(isAsked)
  const spDellist = await buildRequestLines(lines, promotionLine)
  if (stop.signal.aborted) return
  const returned = await GetActBalance(
    { autoSelectOptimalAct: takesBest() ? 3 : 0, spDellist, ...soldActivitiesFor(cart()) },
    { signal: stop.signal, timeout: 20_000 },
  )
  // An answer for an earlier cart doesn't apply to this one, which has its own request.
  if (stop.signal.aborted || isLocked() || questionOf(cart()) !== question) return
  unpriced.length = 0
  if (returned.length) changeCart((now) => withPromotionPrices(returned, now))
  pricedQuestion = questionOf(cart())
}

/**
 * Requests prices for the current cart, once for each change. Only the latest request counts; earlier ones are dropped. If it
 * gets no answer, quantities go back to what was priced, and the reason is thrown.
 */
export async function salesPromotionCalculation(): Promise<void> {
  const lines = cart()
  const question = questionOf(lines)
  if (question === currentRequest?.question) return currentRequest.done
  const isBurst = !!currentRequest
  currentRequest?.stop.abort()
  currentRequest = undefined
  // Prices stay once a wallet has paid or an order is under way. Cash can still be given back.
  if (question === pricedQuestion || isLocked() || !needsPrices(lines)) {
    unpriced.length = 0
    return void patch(promotionPrices, { asking: false, failed: false })
  }
  const stop = new AbortController()
  const request = { question, stop, done: ask(question, stop, isBurst) }
  currentRequest = request
  promotionPrices.asking = true
  try {
    await request.done
    if (currentRequest === request) promotionPrices.failed = false
  } catch (error) {
    if (currentRequest !== request) return
    promotionPrices.failed = true
    const linesBefore = cart()
    dropUnpriced()
    // The cashier still has these pieces on the counter, and may be looking elsewhere by now.
    const isKept = (line: CartLine) => cart().some(({ lineId, qty }) => lineId === line.lineId && qty === line.qty)
    const names = new Set(linesBefore.filter((line) => !isKept(line)).map(({ productName }) => productName))
    if (names.size)
      void dialogs.alert(['qtyTakenBack', '活动价没有算出，数量已改回，请重新修改：{0}', [...names].join('、')])
    throw error
  } finally {
    if (currentRequest === request) {
      currentRequest = undefined
      promotionPrices.asking = false
    }
  }
}

/** Waits for the prices of the final cart: a piece that is added meanwhile starts a new request. */
export async function awaitPrices(): Promise<void> {
  try {
    await salesPromotionCalculation()
  } catch (error) {
    // The request was dropped, because it was outdated.
    if ((error as Error).name !== 'AbortError') throw error
  }
  if (currentRequest) await awaitPrices()
}
