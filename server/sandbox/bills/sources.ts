import { billsOf, newBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { changeLines } from '../engine/lines'
import { refuseClosedMonth } from '../engine/closedMonths'
import { mustWrite } from '../engine/ownership'
import type { Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { openGoods } from './progress'
import { checkSides } from './sides'
import { buyOutType, request, requestType, transferOut } from './transfer'

/** Makes a transfer of what is left of a request. */
export const circulate = (world: World, user: Account, source: Bill) =>
  addBill(world, user, transferOut, transferOf(source), openGoods(world, source, transferOut))

/** What a transfer takes over from its request. */
export function transferOf({
  outOuId,
  outStockId,
  inOuId,
  inStockId,
  receiverName,
  receiverPhone,
  completeAddress,
  billCode,
}: Bill): Partial<Bill> {
  return {
    ...datedToday(),
    outOuId,
    outStockId,
    inOuId,
    inStockId,
    receiverName,
    receiverPhone,
    completeAddress,
    sBillNo: billCode,
    sBillTypeid: requestType,
  }
}

const datedToday = () => ({ outdate: new Date().toISOString(), indate: new Date().toISOString() })

/** A bill that is made from another one. The caller adds it to `billsOf` once it is complete. */
export function draftBill(world: World, user: Account, kind: BillKind, header: Partial<Bill>, create: object[]) {
  refuseClosedMonth(world, new Date())
  const bill = newBill(world, kind, user)
  Object.assign(bill, header)
  mustWrite({ user, world }, kind, bill)
  changeLines(world, bill, kind.lines, { create })
  return bill
}

export function addBill(...draft: Parameters<typeof draftBill>) {
  const bill = draftBill(...draft)
  const [world, , kind] = draft
  billsOf(world, kind).push(bill)
  return bill
}

export const addTransfer = (world: World, user: Account, header: Partial<Bill>, create: object[]) =>
  addBill(world, user, transferOut, { ...datedToday(), ...header }, create)

/** Makes an allocation request of what is left of a buy-out order. */
export function circulateBuyOut(world: World, user: Account, source: Bill, { stockId, preOutDate }: Fields) {
  const newLines = openGoods(world, source, request)
  const shop = world.shops.find(({ id }) => id === Number(source.shopId))!
  const header = { outOuId: source.ouId, outStockId: Number(stockId), inOuId: source.ouId, inStockId: shop.stockId }
  checkSides(header as unknown as Bill, world)
  const today = new Date().toISOString()
  return addBill(
    world,
    user,
    request,
    { ...header, billDate: today, preOutDate: preOutDate ?? today, sBillNo: source.billCode, sBillTypeid: buyOutType },
    newLines,
  )
}
