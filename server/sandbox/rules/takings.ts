import { dayOf, startOf } from '../world/clock'
import { clerkOf } from '../book/sale'
import { branches } from '../world/branches'
import { sumsBy } from '../book/sums'
import { money } from '../engine/views'
import type { Fields } from '../service'
import { postageOf } from '../till/cloudStock'
import { orders, type Order } from '../till/orders'
import { moneyOf } from '../till/tills'
import type { World } from '../world'

const lineOf = (world: World, { sourceBillNo, sourceSeq }: Fields) =>
  orders(world)
    .find(({ billCode }) => billCode === sourceBillNo)
    ?.detailList.find(({ seq }) => Number(seq) === Number(sourceSeq))

/** Returned goods count against the clerk who has sold them. */
const strayReturns = (world: World, made: Order[]) =>
  made.flatMap(({ billCode, detailList }) =>
    detailList.flatMap((line) => {
      const sold = Number(line.qty) < 0 && lineOf(world, line)
      return sold && Number(sold.employeeId) !== Number(line.employeeId)
        ? [`${billCode}: clerk ${sold.employeeId} sold what ${line.employeeId} has taken back`]
        : []
    }),
  )

/** Clerks, goods and days add up to the money that the tills took, today and on each day since. */
export function takingsRules(world: World) {
  const firstDay = dayOf(Date.now())
  const shops = branches(world).filter(({ id }) => world.shops.some((shop) => shop.id === id))
  const wholePeriod = () => ({ shops, from: startOf(firstDay), until: Date.now() + 1000 })
  const openingCount = orders(world).length
  const sumOf = (by: Parameters<typeof sumsBy>[2]) =>
    money([...sumsBy(world, wholePeriod(), by).values()].reduce((sum, { amount }) => sum + amount, 0) / 100)
  const openingSum = sumOf(() => 0)
  return (): string[] => {
    const newOrders = orders(world).slice(openingCount)
    const takenAmount = money(newOrders.reduce((sum, order) => sum + moneyOf(order.scPayList) - postageOf(order), 0))
    const reports = {
      clerks: sumOf(clerkOf),
      goods: sumOf((_, { sku }) => sku.skuId),
      days: sumOf(({ at }) => dayOf(at)),
    }
    return [
      ...strayReturns(world, newOrders),
      ...Object.entries(reports)
        .filter(([, sum]) => money(sum - openingSum) !== takenAmount)
        .map(
          ([name, sum]) => `the tills took ${takenAmount}, and the report of ${name} has ${money(sum - openingSum)}`,
        ),
    ]
  }
}
