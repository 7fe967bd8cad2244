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

/** How the prices of promotions stand: screens say so, and nobody pays before they are known. */
export const promotionPrices = reactive({ asking: false, failed: false })

/** What was sold before keeps its price, whatever is taken in exchange. */
const isAsked = (line: CartLine) => !line.packageId && !line.sourceBillNo && !staysPlain(line)

/** Whether the prices of this cart hang on promotions at all. Lines of another size cost what the first one did. */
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
/** Whether the line's promotion is reckoned anew with every coupon. */
const hangsOnCoupons = ({ actFirstCouponEnabled }: CartLine) => !!actFirstCouponEnabled

/** All that the prices hang on. */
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
/** The cart has come with its prices: they hold until it changes. */
export const trustPrices = () => void (known = questionOf(cart()))
let underWay: { question: string; stop: AbortController; done: Promise<void> } | undefined

/** A long cart is a long question (ms): first the change is drawn, and whoever taps on is asked for once. */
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
  // The answer to an earlier cart says nothing about this one, which has its own question.
  if (stop.signal.aborted || isLocked() || questionOf(cart()) !== question) return
  unpriced.length = 0
  if (returned.length) changeCart((now) => takeIn(returned, now))
  known = questionOf(cart())
}

/**
 * Asks for the prices of the cart as it is, once for each change. Only the answer to the latest question counts; the
 * ones before it are given up. Where there is none, quantities go back to what was priced, and the reason is thrown.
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
    // These pieces lie on the counter all the same, and the cashier may look elsewhere by now.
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

/** Waits for the prices of the cart as it is in the end: a piece that comes in meanwhile begins a new question. */
export async function knowPrices(): Promise<void> {
  try {
    await salesPromotionCalculation()
  } catch (error) {
    // The earlier question was given up.
    if ((error as Error).name !== 'AbortError') throw error
  }
  if (underWay) await knowPrices()
}
