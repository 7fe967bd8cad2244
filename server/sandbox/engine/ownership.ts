import { branches } from '../world/branches'
import { refuse, type Request } from '../service'
import { placeName } from '../world/machines'
import type { Account } from '../world/people'
import type { World } from '../world'
import { stocks } from '../world/stocks'
import { billsOf, findBill } from './bills'
import type { Bill, BillKind } from './kind'
import type { Owned } from './ownerFields'

type Asked = Pick<Request, 'user' | 'world'>

/** Buyers and machine staff use the same terminals as the head office, but only systems of their own. */
export const isHeadOffice = ({ platformType, onlySystems }: Pick<Account, 'platformType' | 'onlySystems'>) =>
  platformType === 1 && !onlySystems

/** A shop belongs to those who work in it, and to the customer who runs it. */
export const ownsShop = (
  user: Account,
  { id, customerId, customerSupplierId }: { id: number; customerId?: number; customerSupplierId?: number },
) =>
  isHeadOffice(user) ||
  (user.platformType === 2
    ? user.shopIds.includes(id)
    : user.userContacts.some(({ contactId }) => contactId === (customerId || customerSupplierId)))

const numbers = (value: unknown) => [value ?? []].flat().map(Number).filter(Boolean)

/** Whether a record belongs to the user. Everything that is shown or changed must pass this check. */
export function owns({ user, world }: Asked, record: Owned): boolean {
  if (isHeadOffice(user) || (record.isChains && user.platformType === 2)) return true
  if (record.soldBy && user.platformType === 2 && owns({ user, world }, record.soldBy)) return true
  if (record.writerId && Number(record.writerId) === user.userId) return true
  if (user.platformType === 3) return numbers(record.supplierId).includes(user.contactId!)
  const [shopIds, stockIds, customerIds] = [record.shopId, record.stockId, record.customerId].map(numbers)
  if (user.scopes?.includes(10) && (record.isHouses || stockIds.some((id) => placeName(world, id)))) return true
  if (stockIds.some((id) => user.stockIds?.includes(id))) return true
  const ownShops = [...world.shops, ...branches(world)].filter((shop) => ownsShop(user, shop))
  const ownCustomerIds = user.userContacts.map(({ contactId }) => contactId)
  if (ownShops.some(({ id, stockId }) => shopIds.includes(id) || stockIds.includes(stockId))) return true
  if (
    stocks(world).some(
      ({ id, customerSupplierId }) => stockIds.includes(id) && ownCustomerIds.includes(customerSupplierId),
    )
  )
    return true
  // The people of a shop know the customer who runs it, but not that customer's other shops.
  if (user.platformType === 2 && !('shopId' in record) && !('stockId' in record))
    ownCustomerIds.push(...ownShops.map(({ customerSupplierId }) => customerSupplierId))
  return customerIds.some((id) => ownCustomerIds.includes(id))
}

export const worksFor = (asked: Asked, stockIds: number[]) => owns(asked, { stockId: stockIds })

export function mustWorkFor(request: Asked, stockId: unknown) {
  if (!worksFor(request, [Number(stockId)])) refuse('您没有该仓库的权限')
}

export const isOwn = (request: Asked, { whose }: Pick<BillKind, 'whose'>, bill: Bill) =>
  owns(request, whose(bill, request.world))

const writerOf = ({ whose, writer = whose }: Pick<BillKind, 'whose' | 'writer'>, bill: Bill, world: World) =>
  writer(bill, world)
export const mayWrite = (request: Asked, kind: Pick<BillKind, 'whose' | 'writer'>, bill: Bill) =>
  owns(request, writerOf(kind, bill, request.world))

/** Refuses bills in another's name, or in a warehouse where the user doesn't work. */
export function mustWrite(request: Asked, kind: Pick<BillKind, 'whose' | 'writer'>, bill: Bill) {
  const isOfStock = 'stockId' in writerOf(kind, bill, request.world)
  if (!mayWrite(request, kind, bill))
    refuse(request.user.contactId || !isOfStock ? '您不能为别人开单' : '您没有该仓库的权限')
}

/** The bills that this user may see, whatever the request asks for. */
export const ownBills = (request: Asked, kind: BillKind) =>
  billsOf(request.world, kind).filter((bill) => isOwn(request, kind, bill))

export const ownBillWithCode = (request: Asked, kind: BillKind, billCode: unknown) =>
  ownBills(request, kind).find((bill) => bill.billCode === billCode) ?? refuse('来源单不存在')

export function ownBill(request: Asked, kind: BillKind, id: unknown) {
  const bill = findBill(request.world, kind, id)
  return isOwn(request, kind, bill) ? bill : refuse('单据不存在或已被删除')
}
