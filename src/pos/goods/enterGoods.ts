import { add, reduce } from '@/common/posArithmetic'
import { state } from '@/store'
import { collectionData } from '../cart'
import { followMember, member } from '../members/member'
import { forMember } from '../members/memberPrice'
import { cart, type CartLine } from '../sale'
import { qtyInCart } from '../totals'
import type { Activity } from '../promotions/activity'
import { activityOf } from '../promotions/choice'
import { exchangeLine } from '../promotions/exchangeLine'
import { withWholeOrder } from '../promotions/wholeOrder'
import { comesBack } from '../returns/byHand'
import type { FoundGoods, NotForSale } from './findGoods'
import { newLine } from './newLine'

type Words = (key: string, text: string) => string

const isSold = (code: string) =>
  cart().some((line) => line.sdPosOrderUniqueDto?.some((sold) => sold.productUniqueCode.toLowerCase() === code.toLowerCase()))

/** What was said about the goods before they came in. */
export interface Chosen {
  qty?: number
  productProperty?: string
  /** Without one the batches are sold as they expire. */
  batchNo?: string
  /** Its promotion, where the shop leaves the choice to the cashier: `activitiesToChoose` says so. */
  activity?: Activity
  /** Had in exchange, at the price that a promotion asks. */
  exchange?: { activity: Activity; price: number }
}

export type Entered = { refusal: string } | { line: CartLine; warning?: string }

/** What the cart leaves of a batch, or all of it but some lines. */
export const freeOf = ({ batchNo, availableQty }: { batchNo: string; availableQty: number }, except: CartLine[] = []) =>
  reduce(availableQty, qtyInCart(cart().filter((line) => !except.includes(line)), (other) => other.batchNo === batchNo))

/** The batches from which so many pieces come, in their order; nothing when there aren't as many. */
function shareOut(batches: { batchNo: string; availableQty: number }[], qty: number) {
  const shares: { batchNo: string; qty: number }[] = []
  for (const batch of batches) {
    const share = Math.min(freeOf(batch), qty)
    if (share <= 0) continue
    shares.push({ batchNo: batch.batchNo, qty: share })
    qty = reduce(qty, share)
    if (qty <= 0) return shares
  }
  return undefined
}

/** Puts goods into the cart if there are as many left beside those in it, however fast they come. */
export function enterGoods(found: FoundGoods | NotForSale, t: Words, { qty = 1, productProperty = '', batchNo, activity, exchange }: Chosen = {}): Entered {
  if ('refusal' in found) return found
  const { goods, available, mayBeShort, batches, isPositivePrice, memberPrices } = found
  if (goods.productUniqueCode && isSold(goods.productUniqueCode)) return { refusal: t('uniqueCodeHasBeenEntered', '此唯一码已录入，不能重复录入') }
  if (state.currentSalesType === 19) {
    const replaced = cart().find((line) => line.qty < 0 && line.productId === goods.productId && line.retailPrice === goods.retailPrice)
    if (!replaced) return { refusal: t('OnlySameItemAdded', '只能添加同款商品相同零售价的尺码') }
    if (cart().some((line) => line.qty > 0)) return { refusal: t('oneSizeForOne', '已换好尺码，请结算') }
    // Another size costs what the first one did.
    const { payamount, payPrice, preferentialAmount, qty: pieces } = replaced
    return { line: collectionData({ ...newLine(goods), qty: -pieces, payamount: -payamount, payPrice, preferentialAmount, takesOver: true, productProperty, batchNo: batchNo ?? batches?.[0]?.batchNo ?? '' }) }
  }
  // Nobody needs stock for what comes back.
  if (comesBack()) return { line: collectionData({ ...newLine(goods), qty: -qty, productProperty, batchNo: batchNo ?? batches?.[0]?.batchNo ?? '' }) }
  if (exchange && isPositivePrice) return { refusal: t('SetPurchaseLimitRegularPriceExchange', '当前换购商品有设置限购方案正价销售不可换购') }
  const line = exchange ? exchangeLine({ ...newLine(goods), qty, productProperty }, exchange) : withWholeOrder(forMember({ ...newLine(goods), qty, isPositivePrice, productProperty, ...activityOf(found, activity) }, member(), memberPrices))
  void followMember(memberPrices)
  if (batches) {
    if (!batches.length) return { refusal: t('NoBatchFound', '沒查到批次信息或批次库存不足') }
    const shares = shareOut(batchNo ? batches.filter((batch) => batch.batchNo === batchNo) : batches, qty)
    if (!shares) return { refusal: t('InsufficientBatchInventory', '批次可用库存不足') }
    return { line: shares.map((share) => collectionData({ ...line, ...share })).pop()! }
  }
  const isShort = available !== undefined && add(qty, qtyInCart(cart(), (other) => other.skuId === goods.skuId)) > available
  if (isShort && !mayBeShort) return { refusal: t('InsufficientStockAvailable', '可用库存数量不足') }
  return { line: collectionData(line), warning: isShort ? t('PayAttentionSalesExceedingAvailability', '请注意，销售数量大于可用库存') : undefined }
}
