import { statusNames, type Bill } from '../engine/kind'
import { stockName, total } from '../engine/views'
import type { World } from '../world'
import { businessStatus, transfersFrom } from './transfer'

/** How far a request has come. */
const outStatusNames = ['', '未调出', '未调出已生成', '已调出', '已调入']

function outStatusOf(world: World, bill: Bill) {
  const transfers = transfersFrom(world, bill.billCode).map(businessStatus)
  return transfers.length ? (Math.max(...transfers) === 1 ? 2 : Math.max(...transfers)) : 1
}

/** An allocation request as lists and its own page show it. */
export function requestRow(world: World, bill: Bill) {
  const { lines, moved: _moved, ...header } = bill
  const outStatus = outStatusOf(world, bill)
  return {
    ...header,
    statusName: statusNames[bill.status],
    outStatus, outStatusName: outStatusNames[outStatus],
    // A transfer that has been made but not sent off counts as "not out yet".
    businessStatus: bill.status > 4 ? 0 : outStatus === 2 ? 1 : outStatus,
    outOuName: world.group.ouName, inOuName: world.group.ouName,
    outStockName: stockName(world, bill.outStockId), inStockName: stockName(world, bill.inStockId),
    qty: total(lines, 'qty'), hasDtl: lines.length > 0, kc0005: false,
  }
}
