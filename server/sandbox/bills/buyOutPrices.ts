import type { Bill, BillKind, Line } from '../engine/kind'
import { money } from '../engine/views'
import type { World } from '../world'
import { schemeGoods } from './buyOutSchemes'
import { catalogue } from '../world/catalogue'
import { demoBill } from './demo'

/** The price of a piece under the scheme; undefined for goods that are not in it. */
export const buyOutPrice = (world: World, bill: Bill, { skuId }: Line) =>
  schemeGoods(world, bill.buyOutId).find(({ productId }) => productId === catalogue(world).sku(skuId).productId)
    ?.buyOutPrice

export const buyOutPriced = (world: World, bill: Bill, line: Line) => {
  const price = buyOutPrice(world, bill, line) ?? 0
  return { price, amount: money(price * line.qty) }
}

/** What a shop buys out under a scheme. */
export const demoBuyOuts = (world: World, kind: BillKind) =>
  (
    [
      [4, 11, 3, 'manager'],
      [1, 11, 1, 'manager'],
      [0, 12, 1, 'area'],
    ] as const
  ).map(([status, shopId, daysAgo, userCode]) =>
    demoBill(world, kind, {
      daysAgo,
      userCode,
      goods: [
        [0, 10],
        [3, 6],
      ],
      header: {
        status,
        shopId,
        buyOutId: 701,
        buyOutName: '春季基础款买断',
        buyOutType: 1,
        buyOutsTypeName: '普通买断',
        paymentWay: 1,
        paymentWayName: '预付',
        paymentRatio: 30,
      },
    }),
  )
