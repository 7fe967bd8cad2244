import { billsOf } from '../engine/bills'
import type { Bill, BillKind, Line } from '../engine/kind'
import { isOwn } from '../engine/ownership'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { numberLines } from './prices'
import { openQtyFor, type SaleKind } from './progress'

/** Change orders change the quantity or the delivery date. */
const quantity = 1

function orderLine(world: World, order: BillKind, { soDtlId }: Line) {
  for (const bill of billsOf(world, order)) {
    const line = bill.lines.find(({ id }) => id === Number(soDtlId))
    if (line) return { bill, line }
  }
  return refuse('来源订单明细不存在')
}

/** Users change only the orders that they may see. */
export function mustSeeOrders(by: Pick<Request, 'user' | 'world'>, order: BillKind, lines: Line[]) {
  for (const line of lines) if (!isOwn(by, order, orderLine(by.world, order, line).bill)) refuse('来源订单明细不存在')
}

/** The number of pieces that a line of a change order cancels. */
export const cancelledQtyOf = ({ changeFieldValue }: Line) => Number(changeFieldValue)

/** Only unshipped pieces can be cancelled. */
export function checkChanges(world: World, bill: Bill, order: BillKind, shipment: SaleKind) {
  numberLines(bill)
  if (![1, 2].includes(Number(bill.changeFieldId))) refuse('请选择变更字段')
  const openQtyOf = openQtyFor(world, shipment)
  const changedLineIds = new Set<number>()
  for (const line of bill.lines) {
    const { bill: source, line: ordered } = orderLine(world, order, line)
    if (changedLineIds.has(ordered.id)) refuse(`订单${source.billCode}的同一明细不能重复变更`)
    changedLineIds.add(ordered.id)
    if (source.status !== 4) refuse(`来源单${source.billCode}未生效`)
    if (Number(bill.changeFieldId) !== quantity) continue
    const openQty = openQtyOf(source, ordered)
    if (!(cancelledQtyOf(line) >= 0 && cancelledQtyOf(line) <= openQty)) {
      const { barcode } = catalogue(world).sku(line.skuId)
      refuse(`条码 ${barcode} 取消数量大于订单${source.billCode}剩余数量${Math.max(openQty, 0)}，请调整`)
    }
  }
}

/** Whether a change order names one of an order's lines. */
export const hasChangeOrder = (world: World, change: BillKind, { lines }: Bill) =>
  billsOf(world, change).some(
    (bill) => bill.status < 5 && bill.lines.some(({ soDtlId }) => lines.some(({ id }) => id === Number(soDtlId))),
  )

/** Applies a change order once it takes effect, and undoes it when it is reversed. */
export function cancel(world: World, bill: Bill, order: BillKind) {
  const isIn = bill.status === 4
  if (isIn === !!bill.hasChanged) return
  bill.hasChanged = isIn
  for (const line of bill.lines) {
    const { line: ordered } = orderLine(world, order, line)
    if (Number(bill.changeFieldId) === quantity)
      ordered.cancelQty += isIn ? cancelledQtyOf(line) : -cancelledQtyOf(line)
    else ordered.deliveryDate = isIn ? line.changeFieldValue : line.orgChangeFieldValue
  }
}
