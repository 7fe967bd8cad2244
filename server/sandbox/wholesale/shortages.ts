import { hasBatches } from '../engine/codes'
import type { Line } from '../engine/kind'
import { rowsOf } from '../engine/lines'
import { ownBill } from '../engine/own'
import { stock } from '../engine/stock'
import { goodsOf } from '../engine/views'
import { refuse, type Fields, type Request } from '../service'
import { order, outbound, shipment } from './kinds'

/** The kinds by their numbers in the stock check. */
const kinds: Record<number, typeof order> = { 1: order, 2: shipment, 4: outbound }

interface Wanted {
  id: number
  skuId: number
  batchNo: string
  qty: number
}

/** The goods that a bill would lack if these changes were saved. Changes name SKUs, not lines: of two lines the one with the closer quantity is changed. */
export function saleShortages(request: Pick<Request, 'input' | 'user' | 'world'>) {
  const { input, world } = request
  const kind = kinds[Number(input.billType)] ?? refuse('单据类型不存在')
  const saved: Line[] = Number(input.id) ? ownBill(request, kind, input.id).lines : []
  const wanted: Wanted[] = saved.map((line) => ({
    id: line.id,
    skuId: line.skuId,
    batchNo: line.batchNo,
    qty: line[kind.lines.qty],
  }))
  const meant = (row: Fields) => {
    const same = wanted.filter((line) => line.skuId === Number(row.skuId) && line.batchNo === (row.batchNo ?? ''))
    return same.sort((one, other) => Math.abs(one.qty - row.qty) - Math.abs(other.qty - row.qty))[0]
  }
  for (const row of rowsOf(input.delProducts)) wanted.splice(wanted.indexOf(meant(row)), 1)
  for (const row of rowsOf(input.editProducts)) Object.assign(meant(row) ?? {}, { qty: Number(row.qty) })
  for (const row of rowsOf(input.createProducts))
    wanted.push({ id: 0, skuId: Number(row.skuId), batchNo: row.batchNo ?? '', qty: Number(row.qty) })

  const left = new Map<string, number>()
  return wanted.flatMap((line) => {
    const goods = goodsOf(world, line)
    const batchNo = line.batchNo || (hasBatches(world, line.skuId) ? undefined : '')
    const key = `${line.skuId}/${batchNo}`
    const invQty = left.get(key) ?? stock(world).qty(Number(input.stockId), line.skuId, { batchNo })
    left.set(key, Math.max(invQty - line.qty, 0))
    const { skuId, barcode, productCode, productName, specValueName } = goods
    return line.qty && line.qty > invQty
      ? [{ ...line, skuId, barcode, productCode, productName, specValueName, invQty, differenceQty: line.qty - invQty }]
      : []
  })
}
