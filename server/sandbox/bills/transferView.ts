import { statusNames, type Bill, type Line } from '../engine/kind'
import { goodsOf, money, stockName } from '../engine/views'
import { pictureOf } from '../world/goodsPictures'
import type { World } from '../world'
import { goods } from '../world/goods'
import { companyName } from '../world/organisations'
import { sideTotals, businessStatus } from './transferSides'

const businessNames: Record<number, string> = { 0: '', 1: '未调出', 3: '已调出', 4: '已调入' }

/** A transfer as lists show it. */
export function transferRow(world: World, bill: Bill) {
  const { lines: _lines, moved: _moved, movedAt: _at, reviewLog: _log, ...header } = bill
  const out = sideTotals(world, bill, 'outQty')
  const into = sideTotals(world, bill, 'inQty')
  return {
    ...header,
    billDate: bill.outdate,
    inBillStatus: bill.inBillStatus ?? '',
    inCreatedBy: bill.inCreatedBy ?? '',
    outBillStatusName: statusNames[bill.outBillStatus],
    inBillStatusName: statusNames[bill.inBillStatus] ?? '',
    businessStatus: businessStatus(bill),
    businessStatusName: businessNames[businessStatus(bill)],
    outOuName: companyName(bill.outOuId),
    inOuName: companyName(bill.inOuId),
    inOuIdName: companyName(bill.inOuId),
    outStockName: stockName(world, bill.outStockId),
    inStockName: stockName(world, bill.inStockId),
    outQty: out.qty,
    outAmount: out.amount,
    inQty: into.qty,
    inAmount: into.amount,
    hasDtl: bill.lines.length > 0,
  }
}

export function transferLine(world: World, bill: Bill, line: Line) {
  const sku = goodsOf(world, line)
  const { outQty = 0, inQty = 0, outCodes = [], inCodes: _inCodes, ...rest } = line
  const batch = goods(world).batches.find(
    (other) => other.skuId === line.skuId && other.batchNo === (line.batchNo || line.inBatchNo),
  )
  return {
    ...sku,
    ...rest,
    image: pictureOf(sku.productId),
    moveInoutId: bill.id,
    outQty,
    inQty,
    diffQty: outQty - inQty,
    outAmount: money(outQty * sku.retailPrice),
    inAmount: money(inQty * sku.retailPrice),
    productionDate: batch?.productionDate ?? '',
    expirationDate: batch?.expirationDate ?? '',
    outIqueBasicDto: outCodes,
  }
}
