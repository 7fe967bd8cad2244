import type { Translate } from '@/api'
import { add, subtract } from '@/common/posArithmetic'
import { cloudRefusal } from '../delivery/cloudStock'
import { fromOthers } from '../delivery/lines'
import { cart } from '../sale/sale'
import { qtyInCart, freeOf } from '../cart/totals'
import type { FoundGoods } from './findGoods'
import type { Batch } from '../stock/batches'

interface Share extends Partial<typeof fromOthers> {
  batchNo: string
  qty: number
}
type Claim = { refusal: string; lacksStock?: true } | { shares: Share[]; isShort?: boolean }

/** The batches that supply this many pieces, in their order, and how many pieces are missing. */
export function splitOverBatches(batches: Batch[], lacking: number) {
  const shares: Share[] = []
  for (const batch of batches) {
    const qty = Math.min(freeOf(batch), lacking)
    if (qty <= 0) continue
    shares.push({ batchNo: batch.batchNo, qty })
    lacking = subtract(lacking, qty)
  }
  return { shares, lacking }
}

/** The number of pieces, with those in the cart. */
const neededOf = (skuId: number, qty: number) =>
  add(
    qty,
    qtyInCart(cart(), (other) => other.skuId === skuId),
  )

/**
 * Whether this shop has this many pieces beside those in the cart, and from which batches they come: the chosen one, or those
 * that expire first.
 */
function claimHere(
  { goods, available, mayBeShort, batches }: FoundGoods,
  qty: number,
  t: Translate,
  batchNo?: string,
): Claim {
  const isShort = available !== undefined && neededOf(goods.skuId, qty) > available
  if (isShort && !mayBeShort) return { refusal: t('InsufficientStockAvailable', '可用库存数量不足'), lacksStock: true }
  if (batches) {
    if (!batches.length) return { refusal: t('NoBatchFound', '沒查到批次信息或批次库存不足') }
    const { shares, lacking } = splitOverBatches(
      batchNo ? batches.filter((batch) => batch.batchNo === batchNo) : batches,
      qty,
    )
    return lacking > 0 ? { refusal: t('InsufficientBatchInventory', '批次可用库存不足') } : { shares }
  }
  return { shares: [{ batchNo: '', qty }], isShort }
}

/**
 * Whether there are enough pieces, and from which batches they come. Other shops may supply what this one lacks, or
 * everything if the customer picks the goods up at another shop.
 */
export function claim(found: FoundGoods, qty: number, t: Translate, batchNo?: string): Claim {
  const here = claimHere(found, qty, t, batchNo)
  const { cloud, goods } = found
  if (!cloud || (!cloud.isPickUp && !('refusal' in here))) return here
  const refusal = cloudRefusal(cloud, neededOf(goods.skuId, qty), t)
  return refusal ? { refusal } : { shares: [{ ...fromOthers, qty }] }
}
