import type { Bill, BillKind } from '../engine/kind'
import type { World } from '../world'
import { ouOfStock } from '../world/stocks'
import { demoBill } from './demo'

/** The number of damage requests as a source. */
const fromDamage = 29

/** Status, from, to, days ago, who. */
const demo: [status: number, from: number, to: number, daysAgo: number, by: string][] = [
  [6, 20, 21, 5, 'manager'],
  [4, 20, 21, 3, 'manager'],
  [5, 20, 22, 3, 'area'],
  [3, 20, 21, 2, 'manager'],
  [4, 20, 22, 2, 'area'],
  [2, 20, 23, 1, 'area'],
  [1, 20, 21, 1, 'manager'],
  [4, 21, 25, 1, 'manager'],
  [0, 20, 21, 0, 'manager'],
  [0, 20, 23, 0, 'office'],
  [4, 21, 22, 3, 'area'],
  [4, 22, 21, 3, 'area'],
]

/** An allocation request in every status that there is. */
export function demoRequests(world: World, kind: BillKind): Bill[] {
  return demo.map(([status, outStockId, inStockId, daysAgo, userCode], index) => {
    const bill = demoBill(world, kind, {
      daysAgo,
      userCode,
      header: {
        status,
        outOuId: ouOfStock(world, outStockId),
        inOuId: ouOfStock(world, inStockId),
        outStockId,
        inStockId,
        remark: index % 2 ? '周末活动要货' : '',
      },
      // Goods for the warehouse for damaged goods were registered as damaged earlier.
      goods:
        inStockId === 25
          ? [
              [4, 1],
              [5, 1],
            ]
          : [
              [index * 2, 4],
              [index * 2 + 5, 2],
            ],
    })
    return Object.assign(bill, {
      billDate: bill.createdTime,
      preOutDate: bill.createdTime,
      ...(inStockId === 25 && { sBillTypeid: fromDamage }),
    })
  })
}
