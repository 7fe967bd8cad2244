import { kindName } from '../till/takings'
import { isMoney, paymentMethods } from '../till/tills'
import { postageOf } from '../till/cloudStock'
import type { World } from '../world'
import type { Sale } from './sale'
import { eachSale, type Asked } from './sums'
import { cents } from './tillSales'
import { yuan } from './ratios'

/** The payments of a bill by kind, in cents. Their sum is the bill's amount without postage. */
export function paymentsOf({ order, lines, methodId }: Sale): [payTypeId: number, amount: number][] {
  if (!order)
    return [
      [paymentMethods.find(({ id }) => id === methodId)!.payTypeid, lines.reduce((sum, { amount }) => sum + amount, 0)],
    ]
  const paid = order.scPayList.filter(isMoney)
  const postage = cents(postageOf(order))
  return paid.map(({ payTypeId, amount }, index) => [Number(payTypeId), cents(amount) - (index ? 0 : postage)])
}

/** The payments by kind, largest first. */
export function payTypes(world: World, asked: Asked) {
  const sums = new Map<number, number>()
  eachSale(world, asked, (sale) => {
    for (const [type, amount] of paymentsOf(sale)) sums.set(type, (sums.get(type) ?? 0) + amount)
  })
  const rows = [...sums].sort(([, one], [, other]) => other - one)
  return {
    payTypeList: rows.map(([payTypeid, amount]) => ({
      payTypeid,
      payName: kindName(payTypeid),
      payamount: yuan(amount),
    })),
    totalPayamount: yuan(rows.reduce((sum, [, amount]) => sum + amount, 0)),
  }
}
