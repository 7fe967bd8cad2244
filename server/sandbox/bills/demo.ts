import { newBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { changeLines } from '../engine/lines'
import type { World } from '../world'
import { goods } from '../world/goods'

interface DemoBill {
  daysAgo: number
  /** The code of the user who made it. */
  userCode?: string
  header: Partial<Bill>
  /** Pieces by article number, which counts the demo shop's goods from 0. */
  goods: [article: number, qty: number][]
  /** Lines with more than an article and its pieces. */
  lines?: object[]
}

/** A bill from before the start of the sandbox. The opening stock already includes what it has moved. */
export function demoBill(
  world: World,
  kind: BillKind,
  { daysAgo, userCode = 'office', header, goods: articles, lines = [] }: DemoBill,
): Bill {
  const time = new Date(Date.now() - daysAgo * 86_400_000 - 60_000)
  const user = world.accounts.find((account) => account.userCode === userCode)!
  const bill = newBill(world, kind, user, time)
  Object.assign(bill, { ...('outdate' in bill && { outdate: time.toISOString(), indate: time.toISOString() }) }, header)
  if (bill[kind.status] === 4) bill.auditTime = bill.createdTime
  const { skus } = goods(world)
  changeLines(world, bill, kind.lines, {
    create: [...articles.map(([article, qty]) => ({ skuId: skus[article].skuId, [kind.lines.qty]: qty })), ...lines],
  })
  return bill
}
