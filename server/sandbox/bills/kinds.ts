import { billsOf } from '../engine/bills'
import type { BillKind } from '../engine/kind'
import { ownBill } from '../engine/own'
import { refuse, type Request } from '../service'
import { requestKinds } from '../storeTerminal/requests'
import { inbound, outbound } from '../wholesale/kinds'
import { buyOut } from './buyOut'
import { damage } from './damage'
import { groupPurchase } from './groupPurchase'
import { newProduct } from './newProduct'
import { arrival, purchaseOrder, returnOrder, returnOut, stockIn } from './purchase/kinds'
import { otherIn, otherInReq, otherOut, otherOutReq } from './otherGoods'
import { request } from './request'
import { stockcount } from './stockcount'
import { transferIn, transferOut } from './transfer'

/** Kinds by the numbers under which the checks know them. */
const kinds: Record<number, BillKind> = {
  2: stockIn,
  4: outbound,
  6: returnOut,
  8: inbound,
  11: request,
  12: transferIn,
  13: transferOut,
  16: otherInReq,
  17: otherIn,
  18: otherOutReq,
  19: otherOut,
  20: stockcount,
}

/** What a bill of this kind is made from. */
const sources: Record<number, BillKind> = { 13: request, 17: otherInReq, 19: otherOutReq }

export function kindOfType(billType: unknown) {
  const kind = kinds[Number(billType)] ?? refuse('单据类型不存在')
  return { kind, source: sources[Number(billType)] }
}

export function billOfType(request: Pick<Request, 'user' | 'world'>, billType: unknown, id: unknown) {
  const { kind } = kindOfType(billType)
  // The batches of both ways of purchased goods are asked for under one number.
  const other =
    kind === stockIn && billsOf(request.world, returnOut).some((bill) => bill.id === Number(id)) ? returnOut : kind
  return { kind: other, bill: ownBill(request, other, id) }
}

/** The bill that a page shows, by the page's key. */
export function billOfPage(asked: Pick<Request, 'user' | 'world'>, pageKey: unknown, id: unknown) {
  const kind =
    [
      ...Object.values(kinds),
      damage,
      newProduct,
      buyOut,
      groupPurchase,
      purchaseOrder,
      arrival,
      returnOrder,
      ...requestKinds,
    ].find((other) => other.pageKey === pageKey) ?? refuse('单据类型不存在')
  return ownBill(asked, kind, id)
}
