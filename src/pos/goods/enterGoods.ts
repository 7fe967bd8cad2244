import type { Translate } from '@/api'
import { sale } from '../sale/state'
import { collectionData } from '../cart/cart'
import { noteAgreedPiece } from './groupSale'
import { isLimitedToAgreedGoods } from '../cart/groupTerms'
import { lineOfCode } from '../cart/uniqueCodes'
import { repriceForMember, member } from '../members/member'
import { withMemberPrice } from '../cart/memberPrice'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import type { Activity } from '../cart/activity'
import { activityOf, shareBest } from '../promotions/choice'
import { addOnLine } from '../promotions/addOnLine'
import { offerAgain } from '../promotions/offerAgain'
import { withWholeOrder } from '../cart/wholeOrder'
import { isNextReturned } from '../returns/manualReturn'
import { freeOf } from '../cart/totals'
import { claim } from './claimStock'
import { beyondStock } from './shortage'
import type { FoundGoods, NotForSale } from './findGoods'
import { newLine } from '../cart/newLine'

/** What the cashier has chosen for the goods before they are added. */
export interface Chosen {
  qty?: number
  productProperty?: string
  /** If missing, the batches that expire first are sold first. */
  batchNo?: string
  /** The promotion, where the shop leaves the choice to the cashier: `activitiesToChoose` says so. */
  activity?: Activity
  /**
   * Bought beside other goods, at the price that a promotion sets. If that isn't known, they have their usual price until its
   * next answer.
   */
  addOn?: { activity: Activity; price?: number }
  /** The coupon for which the goods are given away. */
  giftCouponCode?: string
}

export type Entered = { refusal: string; lacksStock?: true } | { line: CartLine; warning?: string }

/** Adds another size in place of the returned one, at the price of the returned one. */
function enterNewSize(found: FoundGoods, { batchNo, productProperty = '' }: Chosen, t: Translate): Entered {
  const { goods, batches } = found
  const returnedLine = cart().find(
    (line) => line.qty < 0 && line.productId === goods.productId && line.retailPrice === goods.retailPrice,
  )
  if (!returnedLine) return { refusal: t('OnlySameItemAdded', '只能添加同款商品相同零售价的尺码') }
  const newSizeLine = cart().find((line) => line.qty > 0)
  // A cashier who scans both pieces has scanned the old one first, and so exchanged it for itself.
  if (newSizeLine?.skuId === returnedLine.skuId && goods.skuId !== returnedLine.skuId)
    return { refusal: t('sameSizeIsIn', '先删除误录入的原尺码') }
  if (newSizeLine) return { refusal: t('oneSizeForOne', '已换好尺码，请结算') }
  const { payamount, payPrice, preferentialAmount, qty, couponDiscount, giftCouponCode } = returnedLine
  const { employeeId, employeeName } = returnedLine
  // One line takes the place of the other, so all its pieces come from one batch.
  const claimed = claim(found, -qty, t, batchNo || batches?.find((batch) => freeOf(batch) >= -qty)?.batchNo)
  if ('refusal' in claimed) return claimed
  if (claimed.shares.length > 1) return { refusal: t('InsufficientBatchInventory', '批次可用库存不足') }
  // A coupon that made the returned size cheaper, or gave it away, stays used for as long as the customer has the new size.
  const priceFields = { payamount: -payamount, payPrice, preferentialAmount, couponDiscount, giftCouponCode }
  // The sale stays with the salesperson of the returned size.
  const seller = employeeId && { employeeId, employeeName }
  const [share] = claimed.shares
  return {
    line: collectionData({ ...newLine(goods), ...priceFields, ...share, ...seller, takesOver: true, productProperty }),
    warning: claimed.isShort ? beyondStock(t) : undefined,
  }
}

/** Goods that come back need no stock, but belong to a batch. They are worth what this customer would pay for them. */
function enterReturned(found: FoundGoods, batchNo: string, chosen: Chosen, t: Translate): Entered {
  const { goods, batches, isPositivePrice, memberPrices } = found
  if (batches && !batches.length && !batchNo) return { refusal: t('NoBatchInformationFound', '沒查到批次信息') }
  const { qty = 1, productProperty = '' } = chosen
  const line = { ...newLine(goods), isPositivePrice, qty: -qty, productProperty, batchNo }
  void repriceForMember(memberPrices, () => offerAgain(t))
  return { line: collectionData(withMemberPrice(line, member(), memberPrices)) }
}

/** Adds goods that are sold or given away. The stock must cover them in addition to those in the cart. */
function enterSold(found: FoundGoods, chosen: Chosen, t: Translate): Entered {
  const { goods, isPositivePrice, memberPrices } = found
  const { qty = 1, productProperty = '', batchNo, activity, addOn, giftCouponCode } = chosen
  if (!addOn && !giftCouponCode) shareBest(found)
  if (addOn && isPositivePrice)
    return { refusal: t('SetPurchaseLimitRegularPriceExchange', '当前换购商品有设置限购方案正价销售不可换购') }
  const claimed = claim(found, qty, t, batchNo)
  if ('refusal' in claimed) return claimed
  const lines = claimed.shares.map((share) => {
    const line = { ...newLine(goods), ...share, productProperty }
    if (giftCouponCode) return { ...line, saleTypeID: saleTypes.gift, giftCouponCode }
    return addOn
      ? withMemberPrice(addOnLine(line, addOn), member(), memberPrices)
      : withWholeOrder(
          withMemberPrice({ ...line, isPositivePrice, ...activityOf(found, activity) }, member(), memberPrices),
        )
  })
  void repriceForMember(memberPrices, () => offerAgain(t))
  return {
    line: lines.map(collectionData).pop()!,
    warning: claimed.isShort ? beyondStock(t) : undefined,
  }
}

/** Adds goods to the cart, or returns why not. Synchronous, so that quick scans can't interfere. */
export function enterGoods(found: FoundGoods | NotForSale, t: Translate, chosen: Chosen = {}): Entered {
  if ('refusal' in found) return found
  const { goods, batches } = found
  if (goods.productUniqueCode && lineOfCode(goods.productUniqueCode))
    return { refusal: t('uniqueCodeHasBeenEntered', '此唯一码已录入，不能重复录入') }
  if (isLimitedToAgreedGoods()) return noteAgreedPiece(found, t)
  if (sale.currentSalesType === saleTypes.newSize) return enterNewSize(found, chosen, t)
  const batchNo = chosen.batchNo || batches?.[0]?.batchNo || ''
  return isNextReturned() ? enterReturned(found, batchNo, chosen, t) : enterSold(found, chosen, t)
}
