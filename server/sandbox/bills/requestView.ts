import { statusNames, type Bill } from '../engine/kind'
import { stockName, total } from '../engine/views'
import type { World } from '../world'
import { companyName } from '../world/organisations'
import { progressOf } from './progress'
import { transferOut, transfersFrom } from './transfer'
import { businessStatus } from './transferSides'

/** How far a request has come. */
const outStatusNames = ['', '未调出', '未调出已生成', '已调出', '已调入']

function outStatusOf(world: World, bill: Bill) {
  const furthest = Math.max(0, ...transfersFrom(world, bill.billCode).map(businessStatus))
  if (!furthest) return 1
  return furthest === 1 ? 2 : furthest
}

const isOpen = (world: World, bill: Bill) => progressOf(world, bill, transferOut).some((row) => row.reqQty > row.outQty)

/** An allocation request as lists and its own page show it. */
export function requestRow(world: World, bill: Bill) {
  const { lines, moved: _moved, ...header } = bill
  const outStatus = outStatusOf(world, bill)
  return {
    ...header,
    statusName: statusNames[bill.status],
    outStatus,
    outStatusName: outStatusNames[outStatus],
    // 1 while something is left to send, or while a transfer was made but not sent.
    businessStatus: bill.status > 4 ? 0 : isOpen(world, bill) || outStatus === 2 ? 1 : outStatus,
    outOuName: companyName(bill.outOuId),
    inOuName: companyName(bill.inOuId),
    outStockName: stockName(world, bill.outStockId),
    inStockName: stockName(world, bill.inStockId),
    qty: total(lines, 'qty'),
    hasDtl: lines.length > 0,
    kc0005: false,
  }
}
