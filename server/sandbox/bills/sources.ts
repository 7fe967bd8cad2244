import { billsOf, newBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { changeLines } from '../engine/lines'
import { mustBeOpen } from '../engine/months'
import { mustWrite } from '../engine/own'
import type { World } from '../world'
import type { Account } from '../world/people'
import { openGoods } from './progress'
import { transferOut } from './transfer'

/** 11 is an allocation request. */
const requestType = 11

/** Makes a transfer of what nobody has taken yet. */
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

/** A bill that another one makes. It counts once it is put to its like. */
export function draftBill(world: World, user: Account, kind: BillKind, header: Partial<Bill>, create: object[]) {
  mustBeOpen(world, new Date())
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
