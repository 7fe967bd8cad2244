import { billsOf } from '../engine/bills'
import { hasBatches } from '../engine/codes'
import type { Line } from '../engine/kind'
import { rowsOf } from '../engine/lines'
import { ownBill } from '../engine/ownership'
import { parameters } from '../engine/parameters'
import { stock } from '../engine/stock'
import { goodsOf } from '../engine/views'
import { wholesaleUnit } from '../masterData/units'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { gone, order, outbound, shipment } from './kinds'

/** The kinds by their numbers in the stock check. */
const kinds: Record<number, typeof order> = { 1: order, 2: shipment, 4: outbound }

interface Wanted {
  id: number
  skuId: number
  batchNo: string
  qty: number
}

/**
 * How many pieces of each SKU in a warehouse are reserved by orders, for chains that promise each piece only once:
 * everything that hasn't left yet. The order `without` isn't counted.
 */
export function heldByOrders(world: World, stockId: number, without = 0) {
  const heldBySku = new Map<number, number>()
  const goneQtyOf = gone(world)
  for (const bill of billsOf(world, order)) {
    if (bill.status !== 4 || bill.id === without || Number(bill.stockId) !== stockId) continue
    for (const { skuId, qty, cancelQty, seq, factor } of bill.lines)
      heldBySku.set(
        skuId,
        (heldBySku.get(skuId) ?? 0) + (qty - cancelQty - goneQtyOf(bill.billCode, seq)) * Number(factor || 1),
      )
  }
  return heldBySku
}

/**
 * The goods that a bill would lack if these changes were saved. Changes name SKUs, not lines, so of two lines with the
 * same SKU the one with the closer quantity is changed.
 */
export function saleShortages(request: Pick<Request, 'input' | 'user' | 'world'>) {
  const { input, world } = request
  const kind = kinds[Number(input.billType)] ?? refuse('单据类型不存在')
  const saved: Line[] = Number(input.id) ? ownBill(request, kind, input.id).lines : []
  const wantedLines: Wanted[] = saved.map((line) => ({
    id: line.id,
    skuId: line.skuId,
    batchNo: line.batchNo,
    qty: line[kind.lines.qty],
  }))
  const findLine = (row: Fields) => {
    const same = wantedLines.filter((line) => line.skuId === Number(row.skuId) && line.batchNo === (row.batchNo ?? ''))
    return same.sort((one, other) => Math.abs(one.qty - row.qty) - Math.abs(other.qty - row.qty))[0]
  }
  for (const row of rowsOf(input.delProducts)) wantedLines.splice(wantedLines.indexOf(findLine(row)), 1)
  for (const row of rowsOf(input.editProducts)) Object.assign(findLine(row) ?? {}, { qty: Number(row.qty) })
  for (const row of rowsOf(input.createProducts))
    wantedLines.push({ id: 0, skuId: Number(row.skuId), batchNo: row.batchNo ?? '', qty: Number(row.qty) })

  const stockId = Number(input.stockId)
  const isHeld = kind === order && Number(parameters(world).Sale0002)
  const heldBySku = isHeld ? heldByOrders(world, stockId, Number(input.id)) : undefined
  const remainingByBatch = new Map<string, number>()
  return wantedLines.flatMap((line) => {
    const goods = goodsOf(world, line)
    const batchNo = line.batchNo || (hasBatches(world, line.skuId) ? undefined : '')
    const key = `${line.skuId}/${batchNo}`
    const freeQty = () => stock(world).qty(stockId, line.skuId, { batchNo }) - (heldBySku?.get(line.skuId) ?? 0)
    // The request and its answer both count in the unit in which the goods are sold.
    const { factor } = wholesaleUnit(catalogue(world).sku(line.skuId))
    const invQty = remainingByBatch.get(key) ?? Math.max(factor === 1 ? freeQty() : Math.floor(freeQty() / factor), 0)
    remainingByBatch.set(key, Math.max(invQty - line.qty, 0))
    const { skuId, barcode, productCode, productName, specValueName } = goods
    return line.qty > invQty
      ? [{ ...line, skuId, barcode, productCode, productName, specValueName, invQty, differenceQty: line.qty - invQty }]
      : []
  })
}
