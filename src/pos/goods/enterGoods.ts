import { reduce } from '@/common/posArithmetic'
import { collectionData } from '../cart'
import { cart, type CartLine } from '../sale'
import { qtyInCart } from '../totals'
import type { FoundGoods, NotForSale } from './findGoods'
import { newLine } from './newLine'

type Words = (key: string, text: string) => string

const isSold = (code: string) =>
  cart().some((line) => line.sdPosOrderUniqueDto?.some((sold) => sold.productUniqueCode.toLowerCase() === code.toLowerCase()))

export type Entered = { refusal: string } | { line: CartLine; warning?: string }

/** Puts one piece into the cart if there is one left beside those in it, however fast they were scanned. */
export function enterGoods(found: FoundGoods | NotForSale, t: Words, productProperty = ''): Entered {
  if ('refusal' in found) return found
  const { goods, available, mayBeShort, batches, isPositivePrice } = found
  if (goods.productUniqueCode && isSold(goods.productUniqueCode)) return { refusal: t('uniqueCodeHasBeenEntered', '此唯一码已录入，不能重复录入') }
  const line = { ...newLine(goods), isPositivePrice, productProperty }
  if (batches) {
    if (!batches.length) return { refusal: t('NoBatchFound', '沒查到批次信息或批次库存不足') }
    const free = batches.find(({ batchNo, availableQty }) => reduce(availableQty, qtyInCart(cart(), (other) => other.batchNo === batchNo)) > 0)
    if (!free) return { refusal: t('InsufficientBatchInventory', '批次可用库存不足') }
    return { line: collectionData({ ...line, batchNo: free.batchNo }) }
  }
  const isShort = available !== undefined && 1 + qtyInCart(cart(), (other) => other.skuId === goods.skuId) > available
  if (isShort && !mayBeShort) return { refusal: t('InsufficientStockAvailable', '可用库存数量不足') }
  return { line: collectionData(line), warning: isShort ? t('PayAttentionSalesExceedingAvailability', '请注意，销售数量大于可用库存') : undefined }
}
