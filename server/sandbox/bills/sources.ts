import { billsOf, newBill } from '../engine/bills'
import type { Bill } from '../engine/kind'
import { changeLines } from '../engine/lines'
import { mustBeOpen } from '../engine/months'
import { refuse } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { request } from './request'
import { transferOut, transfersFrom } from './transfer'

export const requestWithCode = (world: World, billCode: unknown) =>
  billsOf(world, request).find((bill) => bill.billCode === billCode) ?? refuse('来源单不存在')

interface SourceGoods {
  skuId: number
  /** What was asked for, and what transfers already take. */
  reqQty: number
  outQty: number
}

/** How far the transfers of a request have come, SKU by SKU. One transfer may be left out. */
export function progressOf(world: World, source: Bill, { without }: { without?: number } = {}): SourceGoods[] {
  const rows = new Map<number, SourceGoods>()
  for (const { skuId, qty } of source.lines) {
    const row = rows.get(skuId) ?? { skuId, reqQty: 0, outQty: 0 }
    rows.set(skuId, { ...row, reqQty: row.reqQty + qty })
  }
  const transfers = transfersFrom(world, source.billCode).filter((bill) => bill.id !== without)
  for (const line of transfers.flatMap((bill) => bill.lines)) {
    const row = rows.get(line.skuId)
    if (row) row.outQty += line.outQty ?? 0
  }
  return [...rows.values()]
}

/** 11 is an allocation request. */
const requestType = 11

/** Makes a transfer of what nobody has taken yet. */
export function circulate(world: World, user: Account, source: Bill) {
  if (source.status !== 4) refuse(`单据${source.billCode}未生效，不能流转`)
  const open = progressOf(world, source).filter((row) => row.reqQty > row.outQty)
  if (!open.length) refuse(`单据${source.billCode}已流转，没有可调出的数量`)
  const { outOuId, outStockId, inOuId, inStockId, receiverName, receiverPhone, completeAddress } = source
  return addTransfer(world, user, {
    outOuId, outStockId, inOuId, inStockId, receiverName, receiverPhone, completeAddress, sBillNo: source.billCode, sBillTypeid: requestType,
  }, open.map(({ skuId, reqQty, outQty }) => ({ skuId, outQty: reqQty - outQty })))
}

/** A transfer that another bill has made. */
export function addTransfer(world: World, user: Account, header: Partial<Bill>, create: object[]) {
  mustBeOpen(world, new Date())
  const bill = newBill(world, transferOut, user)
  Object.assign(bill, { outdate: bill.createdTime, indate: bill.createdTime }, header)
  changeLines(world, bill, transferOut.lines, { create })
  billsOf(world, transferOut).push(bill)
  return bill
}
