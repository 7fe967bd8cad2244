import { billsOf, newBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { changeLines } from '../engine/lines'
import { mustBeOpen } from '../engine/months'
import type { World } from '../world'
import type { Account } from '../world/people'
import { openGoods } from './progress'
import { transferOut } from './transfer'

/** 11 is an allocation request. */
const requestType = 11

/** Makes a transfer of what nobody has taken yet. */
export function circulate(world: World, user: Account, source: Bill) {
  const open = openGoods(world, source, transferOut)
  const { outOuId, outStockId, inOuId, inStockId, receiverName, receiverPhone, completeAddress } = source
  return addTransfer(world, user, {
    outOuId, outStockId, inOuId, inStockId, receiverName, receiverPhone, completeAddress, sBillNo: source.billCode, sBillTypeid: requestType,
  }, open)
}

/** A bill that another one has made. */
export function addBill(world: World, user: Account, kind: BillKind, header: Partial<Bill>, create: object[]) {
  mustBeOpen(world, new Date())
  const bill = newBill(world, kind, user)
  Object.assign(bill, header)
  changeLines(world, bill, kind.lines, { create })
  billsOf(world, kind).push(bill)
  return bill
}

export function addTransfer(world: World, user: Account, header: Partial<Bill>, create: object[]) {
  const today = new Date().toISOString()
  return addBill(world, user, transferOut, { outdate: today, indate: today, ...header }, create)
}
