import type { World } from '../world'
import { orders } from './orders'

/** Returns of goods that another shop has sold. Each shop has two, with goods from the shop before it in the list. */
export const remoteReturns = (world: World) =>
  world.keep('remoteReturns', () => {
    // A new shop is left out, since it has no sales yet.
    const shops = world.shops.filter(({ id }) => orders(world).some(({ shopID }) => shopID === id))
    return shops.flatMap((shop, index) => {
      const source = shops[(index + shops.length - 1) % shops.length]
      return orders(world)
        .filter(({ shopID }) => shopID === source.id)
        .slice(-2)
        .map((order, place) => ({
          id: shop.id * 10 + place,
          billCode: `YT${order.billCode.slice(2)}`,
          billDate: order.billDate,
          status: 4,
          statusName: '已生效',
          ouId: world.group.ouId,
          shopId: shop.id,
          shopName: shop.shopName,
          sourceBillNo: order.billCode,
          sourceShopName: source.shopName,
          customer: order.memberName ?? '散客',
          customerPhone: order.memberMobile ?? '',
          qty: order.qty,
          payamount: Number(order.payamount),
          remark: '异地退货',
        }))
    })
  })
