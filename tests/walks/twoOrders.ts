import { demoBill } from '../../server/sandbox/bills/demo'
import { following } from '../../server/sandbox/bills/purchase/demo'
import { arrival, purchaseOrder, returnOrder, returnOut, stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { addLine } from '../../server/sandbox/bills/purchase/lines'
import { write } from '../../server/sandbox/bills/purchase/prices'
import type { PurchaseKind } from '../../server/sandbox/bills/purchase/progress'
import { makeFrom } from '../../server/sandbox/bills/purchase/sources'
import { billsOf, newBill } from '../../server/sandbox/engine/bills'
import type { Bill, BillKind } from '../../server/sandbox/engine/kind'
import { stock } from '../../server/sandbox/engine/stock'
import { makeBillOf, picksOf } from '../../server/sandbox/wholesale/making'
import { order, outbound, shipment } from '../../server/sandbox/wholesale/kinds'
import { setListPrice } from '../../server/sandbox/wholesale/prices'
import type { World } from '../../server/sandbox/world'
import { goods } from '../../server/sandbox/world/goods'

/** Goods that come in batches, and one that the warehouse has plenty of. */
function batchOf(world: World) {
  const { skuId, batchNo } = goods(world).batches.find(({ stockId }) => stockId === 20)!
  const moves = [{ stockId: 20, skuId, batchNo, qty: 100, codes: [] }]
  stock(world).apply(moves, { by: { billCode: 'delivery', kind: 'purchaseReceipt' } })
  return { skuId, batchNo }
}

const add = (world: World, kind: BillKind, bill: Bill) => {
  billsOf(world, kind).push(bill)
  return bill
}

/** Its supplier or customer, and what was agreed on with them. */
const termsOf = ({ lines: _lines, id: _id, billCode: _code, moved: _moved, ...terms }: Bill): Partial<Bill> => terms

/** Drafts with the same goods of two orders, at two prices and in one batch: one comes into stock, and one goes back. */
export function purchasesOfTwoOrders(world: World) {
  const { skuId, batchNo } = batchOf(world)
  const [user] = world.accounts
  const ordered = ([qty, settlementPrice]: [number, number]) => {
    const terms = termsOf(billsOf(world, purchaseOrder)[0])
    const bill = Object.assign(newBill(world, purchaseOrder, user), terms)
    write(bill, addLine(world, bill, { skuId, qty }), { settlementPrice })
    return add(world, purchaseOrder, bill)
  }
  const follow = (kind: PurchaseKind, source: Bill) => add(world, kind, following(world, kind, source))
  /** All goods of these bills, in one bill. */
  const draft = (kind: PurchaseKind, sources: Bill[]) => {
    const bill = makeFrom(world, user, kind, sources)
    for (const [at, line] of bill.lines.entries()) {
      line.batchNo = batchNo
      write(bill, line, { qty: sources[at].lines[0].qty })
    }
    return add(world, kind, bill)
  }
  const comes = (
    [
      [6, 40],
      [5, 35],
    ] as [number, number][]
  ).map((line) => follow(arrival, ordered(line)))
  const back = (
    [
      [5, 40],
      [5, 35],
    ] as [number, number][]
  ).map((line) => {
    const bill = ordered(line)
    const arrived = follow(arrival, bill)
    const stored = follow(stockIn, arrived)
    stored.lines[0].batchNo = batchNo
    return follow(returnOrder, bill)
  })
  return [
    { kind: stockIn, bill: draft(stockIn, comes) },
    { kind: returnOut, bill: draft(returnOut, back) },
  ]
}

/** One bill of two orders for a wholesale customer, who gets both at once. */
export function saleOfTwoOrders(world: World) {
  const { skuId, batchNo } = batchOf(world)
  const user = world.accounts.find(({ userCode }) => userCode === 'office')!
  const terms = termsOf(billsOf(world, order)[0])
  const sent = [6, 5].map((qty) => {
    const lines = [{ skuId, qty, seq: 1 }]
    const bill = add(world, order, demoBill(world, order, { daysAgo: 0, header: terms, goods: [], lines }))
    setListPrice(world, bill, bill.lines[0], order)
    const { id } = makeBillOf(world, user, shipment, picksOf(bill))
    return Object.assign(
      billsOf(world, shipment).find((one) => one.id === id)!,
      { status: 4 },
    )
  })
  const { id } = makeBillOf(world, user, outbound, sent.flatMap(picksOf))
  const bill = billsOf(world, outbound).find((one) => one.id === id)!
  for (const line of bill.lines) line.batchNo = batchNo
  return bill
}
