import { refuse, type Request } from '../service'
import { stocks } from '../world/stocks'
import { billsOf, findBill } from './bills'
import type { Bill, BillKind } from './kind'

type Asked = Pick<Request, 'user' | 'world'>

/** Whether somebody works for one of these warehouses. The head office works for all, others for those of their shops and customers. */
export function worksFor({ user, world }: Asked, stockIds: number[]) {
  const own = world.shops.filter(({ id }) => user.shopIds.includes(id)).map(({ stockId }) => stockId)
  const isOfCustomer = (id: number) => user.userContacts.some(({ contactId }) => contactId === id)
  return (
    user.platformType === 1 ||
    stocks(world).some(
      ({ id, customerSupplierId }) => stockIds.includes(id) && (own.includes(id) || isOfCustomer(customerSupplierId)),
    )
  )
}

export function mustWorkFor(request: Asked, stockId: unknown) {
  if (!worksFor(request, [Number(stockId)])) refuse('您没有该仓库的权限')
}

export const isOwn = (request: Asked, { stocksOf, isOf }: Pick<BillKind, 'stocksOf' | 'isOf'>, bill: Bill) =>
  (!stocksOf || worksFor(request, stocksOf(bill).map(Number))) && (isOf?.(bill, request.user, request.world) ?? true)

/** The bills that this user may see, whatever he asks for. */
export const ownBills = (request: Asked, kind: BillKind) =>
  billsOf(request.world, kind).filter((bill) => isOwn(request, kind, bill))

export function ownBill(request: Asked, kind: BillKind, id: unknown) {
  const bill = findBill(request.world, kind, id)
  return isOwn(request, kind, bill) ? bill : refuse('单据不存在或已被删除')
}
