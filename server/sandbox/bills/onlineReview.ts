import { next } from '../engine/bills'
import { receivedStates, hasBatches, needsCodes, resolveCode } from '../engine/codes'
import { stock } from '../engine/stock'
import type { Move } from '../engine/moves'
import { goodsOf } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { fetched } from './onlineOrder'
import type { OnlineLine, OnlineOrder } from './onlineTypes'

/** Puts one piece into the parcel, or takes it out. */
export function countPiece(world: World, order: OnlineOrder, input: Fields) {
  if (order.dispatchStatus !== 2) refuse('请先接单')
  if (order.isReviewed) refuse('这张发货单已经复核完成')
  const sku = resolveCode(world, { skuCode: input.skuCode, inventoryStatus: receivedStates })
  const { productUniqueCode: code = '', batchNo = '' } = input as { productUniqueCode?: string; batchNo?: string }
  const skuLines = order.lines.filter((line) => line.skuId === sku.skuId)
  if (!skuLines.length) refuse(`${sku.skuName} 不在这张发货单中`)
  if (needsCodes(world, sku.skuId) && !code) refuse('启用唯一码的商品只能扫描唯一码')
  const holder = skuLines.find((line) => !!code && line.codes.includes(code))

  if (Number(input.qty) > 0) {
    if (holder) refuse(`唯一码 ${code} 已经复核过`)
    const line =
      skuLines.find((other) => other.checkQty < other.qty) ??
      refuse(`${sku.skuName} 已经够了，订单只要 ${skuLines.reduce((sum, { qty }) => sum + qty, 0)} 件`)
    if (code) line.codes.push(code)
    if (batchNo) addToBatch(world, line, batchNo, 1)
    line.checkQty += 1
    return
  }
  if (code && !holder) refuse(`${code} 还没有复核，不能减去`)
  const inBatch = skuLines.filter(({ batches }) => batches.some((batch) => batch.batchNo === batchNo))
  const countedLines = (inBatch.length ? inBatch : skuLines).filter((other) => other.checkQty > 0)
  const line =
    countedLines.find((other) => other.checkQty > other.qty) ??
    countedLines.find((other) => other === holder) ??
    countedLines.at(-1) ??
    refuse(`${sku.skuName} 还没有复核，不能减去`)
  // Must run first, since it may refuse the batch.
  if (batchNo) addToBatch(world, line, batchNo, -1)
  line.checkQty -= 1
  if (!holder) return
  holder.codes = holder.codes.filter((other) => other !== code)
  // If another line held this code, that line gets one of this line's codes instead.
  if (holder !== line) holder.codes.push(...line.codes.splice(-1))
}

function addToBatch(world: World, line: OnlineLine, batchNo: string, qty: number) {
  const known = line.batches.find((batch) => batch.batchNo === batchNo)
  if (known) known.checkQty += qty
  else if (qty > 0) line.batches.push({ id: next(world, 'line', 70_001), batchNo, checkQty: qty })
  else refuse(`批次 ${batchNo} 还没有复核，不能减去`)
  line.batches = line.batches.filter((batch) => batch.checkQty > 0)
}

/** Changes the batches of a line by hand. Their pieces are the line's counted quantity. */
export function changeBatches(world: World, line: OnlineLine, add: Fields[], deleted: number[]) {
  const batches = [
    ...line.batches.filter((batch) => !deleted.includes(batch.id)),
    ...add.map((batch) => ({
      id: next(world, 'line', 70_001),
      batchNo: String(batch.batchNo),
      checkQty: Number(batch.checkQty),
    })),
  ]
  const checkQty = batches.reduce((sum, batch) => sum + batch.checkQty, 0)
  if (checkQty > line.qty) refuse(`批次数量合计 ${checkQty} 件，超过订单数量 ${line.qty} 件`)
  Object.assign(line, { batches, checkQty })
}

function piecesOf(world: World, { deliveryStockId, lines }: OnlineOrder): Move[] {
  return lines.flatMap((line) => {
    const move = (qty: number, batchNo = '') => ({
      stockId: deliveryStockId,
      skuId: line.skuId,
      batchNo,
      qty: -qty,
      codes: line.codes,
    })
    if (!hasBatches(world, line.skuId)) return [move(line.qty)]
    return line.batches.map(({ batchNo, checkQty }) => move(checkQty, batchNo))
  })
}

/**
 * Ends the review, and ships the goods if they are sent by hand. An order that the customer fetches leaves only with
 * its code, if it has one; without the code it stays packed until the customer comes.
 */
export function deliver(
  world: World,
  order: OnlineOrder,
  { isHandSend, selfCode }: { isHandSend: boolean; selfCode: string },
) {
  if (order.dispatchStatus !== 2) refuse('请先接单')
  const isFetched = order.distributionModeid === fetched
  if (order.lines.some((line) => line.checkQty !== line.qty)) refuse('复核数量与订单数量不一致，不能复核完成')
  const lineLackingBatches = order.lines.find(
    (line) =>
      hasBatches(world, line.skuId) && line.batches.reduce((sum, batch) => sum + batch.checkQty, 0) !== line.qty,
  )
  if (lineLackingBatches) refuse(`${goodsOf(world, lineLackingBatches).skuName} 有商品没有批次，请先选择批次`)
  if (isFetched && selfCode && selfCode !== order.pickupCode) refuse('提货码不正确，请与顾客核对')
  const hasCome = !!selfCode || (order.isReviewed && !order.pickupCode)
  if (isFetched && isHandSend && !hasCome && order.isReviewed) refuse('请输入提货码')
  if (order.distributionModeid === 1 && !order.waybillCode) refuse('请先获取电子面单或填写运单号')

  const isLeaving = isHandSend && (!isFetched || hasCome)
  if (isLeaving)
    stock(world).apply(piecesOf(world, order), { by: { billCode: order.billCode, kind: 'allChannelsInvoiceReview' } })
  Object.assign(order, {
    isReviewed: true,
    isShipped: isLeaving,
    ...(isLeaving && { doDate: new Date().toISOString() }),
  })
  return { isShipped: isLeaving }
}
