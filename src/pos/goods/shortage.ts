import type { Translate } from '@/api'
import { toast } from '@/platform'
import { scanPatience } from '@/scan'
import { cart, isDelivery, salesWith, type CartLine } from '../sale/sale'
import { isLocked } from '../sale/checkout'
import { sale } from '../sale/state'
import { returnbatchChangeCheckbox } from '../cart/batches'
import { freeOf, qtyInCart, splitCommodityBySku } from '../cart/totals'
import { awaitPrices } from '../promotions/repricing'
import { batchesOf } from '../stock/batches'
import { mayBeShort } from '../stock/stockQuestions'
import { splitOverBatches } from './claimStock'
import { stockOf } from './goodsQuestions'

export const beyondStock = (t: Translate) => t('PayAttentionSalesExceedingAvailability', '请注意，销售数量大于可用库存')

const isInBatches = ({ lotMgt, batchNo }: CartLine) =>
  lotMgt && !!batchNo && salesWith.batches.includes(sale.currentSalesType)
/** The parts of a package are only checked if the shop can't sell more than it has. */
const isSold = (line: CartLine) => line.qty > 0 && !line.sourceBillNo && (!line.packageId || !mayBeShort())
const requestOptions = { quiet: true, timeout: scanPatience }

/**
 * Whether a line's pieces may come from any batch. A piece with its own code is in a certain batch, and another size replaces
 * exactly one line.
 */
const hasAnyBatch = (line: CartLine) =>
  isSold(line) && isInBatches(line) && !line.takesOver && !line.sdPosOrderUniqueDto.length

/** Takes pieces that a batch lacks from the next ones, as if each piece were scanned. Returns whether any are still missing. */
async function shareAnew({ skuId, productId, barCode, batchNo }: CartLine) {
  // Waits for the prices first, because pieces that get no price are removed again from the line to which they were added.
  await awaitPrices()
  const batches = (await batchesOf({ skuId, productId, barCode }, false, requestOptions)) ?? []
  if (!batches.length || isLocked()) return false
  // A batch that isn't listed any more has been sold out.
  const lineBatch = batches.find((batch) => batch.batchNo === batchNo) ?? { skuId, batchNo, availableQty: 0 }
  const lines = cart().filter((line) => hasAnyBatch(line) && line.skuId === skuId && line.batchNo === batchNo)
  for (const { lineId, qty } of lines.reverse()) {
    const missingQty = -freeOf(lineBatch)
    const { shares } = splitOverBatches(batches, Math.min(missingQty, qty))
    if (shares.length)
      returnbatchChangeCheckbox(
        lineId,
        shares.map((share) => ({ batchNo: share.batchNo, selectQty: share.qty })),
      )
  }
  return freeOf(lineBatch) < 0
}

async function isBeyondStock(line: CartLine) {
  const { skuId, productId, productName, retailPrice, isServiceCategory, packageId } = line
  const goods = { skuId, productId, productName, retailPrice, isServiceCategory }
  // The parts of a package keep their batches, so only the shop's total stock is checked.
  const { available } = await stockOf(goods, requestOptions, isInBatches(line) && !packageId)
  return available !== undefined && qtyInCart(cart(), (other) => other.skuId === skuId) > available
}

/** The latest change of each line that hasn't been checked yet. */
const latestByLineId = new Map<string, object>()

async function follow({ lineId }: CartLine, t: Translate) {
  const thisChange = {}
  latestByLineId.set(lineId, thisChange)
  // Several taps in a row get one message.
  await new Promise((resolve) => setTimeout(resolve, 500))
  if (latestByLineId.get(lineId) !== thisChange) return
  latestByLineId.delete(lineId)
  const line = cart().find((other) => other.lineId === lineId)
  if (!line || !isSold(line) || isDelivery()) return
  const checks = splitCommodityBySku([line]).map(isBeyondStock)
  if (isInBatches(line)) checks.push(shareAnew(line))
  const isShort = await Promise.all(checks.map((one) => one.catch(() => false)))
  if (isShort.some(Boolean)) toast(beyondStock(t))
}

/**
 * Another till may have sold from a batch since, or the order has waited on hold: what a batch lacks by now comes from the next ones.
 * Nothing is refused, and without an answer all stays as it is.
 */
export async function shareBatchesAnew() {
  const batches = new Map(
    cart()
      .filter(hasAnyBatch)
      .map((line) => [`${line.skuId}/${line.batchNo}`, line]),
  )
  await Promise.allSettled([...batches.values()].map(shareAnew))
}

let sharing: Promise<unknown> | undefined
/** Resolves when each piece has its batch, as far as there are any: an order that takes too much of one is refused. */
export const batchesAreShared = () => sharing

/**
 * Checks a line that has grown. Pieces that its batch lacks come from the next ones; where the shop has no more, the cashier
 * gets a message. The line stays: the piece is on the counter, and the books may be wrong. Without an answer there is no
 * message.
 */
export function findStockFor(line: CartLine, t: Translate) {
  const followed = follow(line, t)
  if (isInBatches(line)) sharing = Promise.all([sharing, followed]).then(() => {})
  return followed
}
