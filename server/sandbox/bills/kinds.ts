import { billsOf } from '../engine/bills'
import type { BillKind } from '../engine/kind'
import { ownBill } from '../engine/ownership'
import { refuse, type Request } from '../service'
import { requestKinds } from '../storeTerminal/requests'
import { saleKinds } from '../wholesale/kinds'
import { damage } from './damage'
import { groupPurchase } from './groupPurchase'
import { newProduct } from './newProduct'
import { arrival, purchaseOrder, returnOrder, returnOut, stockIn } from './purchase/kinds'
import { otherKinds } from './otherGoods'
import { stockcount } from './stockcount'
import { transferIn, transferOut, request, buyOut } from './transfer'

/** The kinds that messages, statements, labels and stock reports know. */
export const billKinds = (): BillKind[] => [
  request,
  transferOut,
  transferIn,
  ...otherKinds,
  stockcount,
  purchaseOrder,
  arrival,
  stockIn,
  returnOrder,
  returnOut,
  ...Object.values(saleKinds),
  damage,
  newProduct,
  buyOut,
  groupPurchase,
  ...requestKinds,
]

/** The kind that has this number, or this page. */
export const kindWith = (name: 'billType' | 'labelType' | 'pageKey', value: unknown) =>
  billKinds().find((kind) => kind[name] !== undefined && String(kind[name]) === String(value)) ??
  refuse('单据类型不存在')

export function billOfType(request: Pick<Request, 'user' | 'world'>, billType: unknown, id: unknown) {
  const kind = kindWith('billType', billType)
  // Receipts from suppliers and returns to them share a number here, so the bill's id decides.
  const other =
    kind === stockIn && billsOf(request.world, returnOut).some((bill) => bill.id === Number(id)) ? returnOut : kind
  return { kind: other, bill: ownBill(request, other, id) }
}

/** The bill that a page shows, by the page's key. */
export const billOfPage = (asked: Pick<Request, 'user' | 'world'>, pageKey: unknown, id: unknown) =>
  ownBill(asked, kindWith('pageKey', pageKey), id)
