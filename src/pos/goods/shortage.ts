import type { Translate } from '@/api'
import { toast } from '@/platform'
import { cart, isDelivery, salesWith, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { freeOf, qtyInCart } from '../cart/totals'
import { batchesOf } from '../stock/batches'
import { stockOf } from './goodsQuestions'

export const beyondStock = (t: Translate) => t('PayAttentionSalesExceedingAvailability', '请注意，销售数量大于可用库存')

async function isBeyondStock({ skuId, productId, productName, barCode, lotMgt, batchNo, ...line }: CartLine) {
  if (lotMgt && batchNo && salesWith.batches.includes(sale.currentSalesType)) {
    const own = (await batchesOf({ skuId, productId, barCode }, false, { quiet: true }))?.find(
      (batch) => batch.batchNo === batchNo,
    )
    return !!own && freeOf(own) < 0
  }
  const { retailPrice, isServiceCategory } = line
  const { available } = await stockOf(
    { skuId, productId, productName, retailPrice, isServiceCategory },
    { quiet: true },
  )
  return available !== undefined && qtyInCart(cart(), (other) => other.skuId === skuId) > available
}

let latest = 0
/**
 * Says when a line has grown beyond what the shop has. The piece lies on the counter, and books may be wrong: so it stays.
 * Nobody waits for the answer, and without one nothing is said.
 */
export async function tellShortage({ lineId }: CartLine, t: Translate) {
  const own = ++latest
  // Several taps in a row get one message.
  await new Promise((resolve) => setTimeout(resolve, 500))
  const line = cart().find((other) => other.lineId === lineId)
  if (own !== latest || !line || line.qty <= 0 || line.sourceBillNo || line.packageId || isDelivery()) return
  if (await isBeyondStock(line).catch(() => false)) toast(beyondStock(t))
}
