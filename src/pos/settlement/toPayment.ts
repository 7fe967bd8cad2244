import type { Translate } from '@/api'
import { dialogs, toast, withLoading } from '@/platform'
import { state } from '@/store'
import { hasGivenPrice } from '../cart/price'
import { DigitalTypeParameters, ParameterHandle } from '../counter/parameters'
import { maySell } from '../counter/mayEnterGoods'
import { logger } from '../counter/trace'
import { paidGift } from '../goods/gifts'
import { batchesAreShared, shareBatchesAnew } from '../goods/shortage'
import { automaticMemberCouponIntegralUse, reserveAgain, isStillReserved } from '../members/benefits'
import { memberPricesKnown } from '../members/member'
import { wantsFoodCode } from '../orders/foodCode'
import { kitchenMakesAny } from '../orders/paper'
import { ensureBillCode } from '../orders/submit'
import { awaitPrices, salesPromotionCalculation } from '../promotions/repricing'
import { bringsOffers } from '../promotions/wholeOrder'
import { addressOfPayment, refundFault } from '../returns/beginReturn'
import { cart, order, salesWith, saleTypes, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { settleFault } from './checks'
import { markRefusedCoupons } from './memberChecks'

/** What keeps a sale from being settled: words for the cashier, a number that is still to be entered, or both. */
export interface Missing {
  fault?: string
  enter?: 'smallTicketNo' | 'getfoodCode'
}

const isNormal = () => sale.currentSalesType === saleTypes.normal

/** The number that is still to be entered. `hasFoodCode` once the pickup code was. */
async function missingNumber(t: Translate, hasFoodCode: boolean): Promise<Missing | undefined> {
  if (DigitalTypeParameters('SD0019') !== 1 && ParameterHandle('SD0020') && !order().smallTicketNo)
    return { fault: t('SmallTicketNumbe', 'POS销售须录入小票号,请处理！'), enter: 'smallTicketNo' }
  const isCalledOut = isNormal() || (salesWith.pickupCode.includes(sale.currentSalesType) && kitchenMakesAny(cart()))
  return isCalledOut && !hasFoodCode && (await wantsFoodCode(t)) ? { enter: 'getfoodCode' } : undefined
}

/** What the cashier has to do before the back end is asked. */
export async function missingBeforePayment(t: Translate, hasFoodCode: boolean): Promise<Missing | undefined> {
  if (isNormal() && !maySell())
    return { fault: t('NoSettlementWithoutNormalSalesAuthority', '当前用户无正常销售权限，不可结算！') }
  const gift = paidGift()
  if (gift) return { fault: t('mayBeGift', '{0} 可作赠品：先去掉要送的，再点“赠品”选择', gift.productName) }
  const missing = await missingNumber(t, hasFoodCode)
  // Nobody would notice promotions that arrive while a number is typed.
  const hasNewOffers = missing && (await withLoading(t('LoadingText', '加载中'), bringsOffers))
  return hasNewOffers ? { fault: t('orderHasOffers', '整单有活动可选') } : missing
}

const paidOtherwise: number[] = [saleTypes.gift, saleTypes.forCoupon, saleTypes.forPoints]
/** Goods that are sold for nothing, since neither their record nor anybody here has given them a price. */
const lacksPrice = (line: CartLine) =>
  line.qty > 0 &&
  !Number(line.payamount) &&
  !Number(line.retailPrice) &&
  !hasGivenPrice(line) &&
  !(line.packageId || line.sourceBillNo || line.takesOver || paidOtherwise.includes(line.saleTypeID))

/** Products that a user has confirmed to be free since the last sign-in: bags, for example. */
const freeProducts = new Set<string>()
/**
 * Gold is priced by the day, and new goods may have no price yet: the cashier has to confirm that they are free.
 * Returns whether the sale goes on.
 */
async function agreeOnFreeGoods(t: Translate) {
  for (const { productId, productName } of cart().filter(lacksPrice)) {
    const productKey = JSON.stringify([productId, state.posLogin])
    if (freeProducts.has(productKey)) continue
    const content = t('hasNoPrice', '{0} 还没有价格，仍以 0 元卖出？', productName)
    if (!(await dialogs.confirm({ content, confirmText: t('sellForNothing', '0 元卖出') }))) return false
    freeProducts.add(productKey)
  }
  return true
}

/** A rule may allow more points than the sale is worth: nobody loses them unasked. Returns whether the sale goes on. */
async function agreeOnPoints(t: Translate) {
  const pointsAmount = Number(sale.integralUse?.amount) || 0
  if (
    !pointsAmount ||
    pointsAmount <= Number(order().payamount) ||
    DigitalTypeParameters('SD0173') !== 0 ||
    salesWith.noWriteOff.includes(sale.currentSalesType)
  )
    return true
  const mayRecalculate = await dialogs.confirm(
    t('PointsRedemptionNotAllowed', '积分抵现不允许超收，请确认是否需要系统自动重算积分抵现金额？'),
  )
  if (!mayRecalculate) return false
  automaticMemberCouponIntegralUse(t)
  await reserveAgain()
  return true
}

/** Checks the sale, and reserves again what its customer uses. Returns what is in the way, if anything is. */
async function prepare(t: Translate): Promise<{ fault?: string; isGivenUp?: true }> {
  // A piece whose price can't be loaded is removed again. The cashier has to see that, so this runs before the steps
  // that can do without an answer.
  await awaitPrices()
  await batchesAreShared()
  await shareBatchesAnew()
  // The amount due must be known before anything is asked about it.
  await memberPricesKnown()
  await salesPromotionCalculation()
  await markRefusedCoupons()
  // Nobody would notice promotions that arrive while a question is open.
  const offers = bringsOffers()
  if (!(await agreeOnFreeGoods(t)) || !(await agreeOnPoints(t))) return { isGivenUp: true }
  const [inTheWay, isReserved, noWayBack, hasNewOffers] = await Promise.all([
    settleFault(t),
    isStillReserved(),
    refundFault(t),
    offers,
    ensureBillCode(),
  ])
  const fault = inTheWay ?? noWayBack
  if (!fault && hasNewOffers) {
    toast(t('orderHasOffers', '整单有活动可选'))
    return { isGivenUp: true }
  }
  if (!fault && !isReserved) await reserveAgain()
  return { fault }
}

/** Takes the sale to its payment. Returns the next page, none when the cashier goes back, or a fault. */
export async function toPayment(t: Translate): Promise<{ address?: string; fault?: string }> {
  const trace = logger.begin('结算验证', { billCode: order().billCode, lines: cart().length })
  try {
    const { fault, isGivenUp } = await withLoading(t('LoadingText', '加载中'), () => prepare(t))
    if (fault || isGivenUp) {
      logger.end(trace, fault ?? '返回商品')
      return { fault }
    }
    const address = await addressOfPayment(t)
    logger.end(trace, address ? '验证完成跳转收款页面' : '取消退款')
    return { address }
  } catch (error) {
    logger.error(trace, (error as Error).message)
    throw error
  }
}
