import { onlineOrders } from '../bills/onlineOrder'
import { packed, pickUpOrders } from '../bills/pickUp'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/** Online orders leave whole and once, and no box takes more than was picked for its order. */
export function parcelRules(world: World) {
  const since = stock(world).journal.length
  const hadGone = new Set(onlineOrders(world).filter(({ isShipped }) => isShipped))
  return (): string[] => {
    const left = new Map<string, number>()
    for (const { by, skuId, qty } of stock(world).journal.slice(since))
      left.set(`${by.billCode}/${skuId}`, (left.get(`${by.billCode}/${skuId}`) ?? 0) - qty)
    const sent = onlineOrders(world).flatMap((order) =>
      [...new Set(order.lines.map(({ skuId }) => skuId))].flatMap((skuId) => {
        const lines = order.lines.filter((line) => line.skuId === skuId)
        const [wanted, counted] = [total(lines, 'qty'), total(lines, 'checkQty')]
        const gone = left.get(`${order.billCode}/${skuId}`) ?? 0
        const name = `${order.billCode}: ${catalogue(world).sku(skuId).productName}`
        if (gone !== (order.isShipped && !hadGone.has(order) ? wanted : 0))
          return [`${name}, ${gone} of ${wanted} have left`]
        return counted > wanted ? [`${name}, ${counted} of ${wanted} were counted`] : []
      }),
    )
    const boxed = pickUpOrders(world).flatMap((order) =>
      order.lines
        .filter(({ skuId, qty }) => packed(order, skuId) > qty)
        .map(({ skuId, qty }) => `${order.billCode}: ${packed(order, skuId)} of ${qty} ${skuId} lie in boxes`),
    )
    return [...sent, ...boxed]
  }
}
