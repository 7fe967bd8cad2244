import { onlineOrders } from '../bills/onlineOrder'
import { packed, pickUpOrders } from '../bills/pickUp'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/** Online orders leave whole and once, and no box takes more than was picked for its order. */
export function parcelRules(world: World) {
  const since = stock(world).journal.length
  const shippedBefore = new Set(onlineOrders(world).filter(({ isShipped }) => isShipped))
  return (): string[] => {
    const goneByOrderSku = new Map<string, number>()
    for (const { by, skuId, qty } of stock(world).journal.slice(since))
      goneByOrderSku.set(`${by.billCode}/${skuId}`, (goneByOrderSku.get(`${by.billCode}/${skuId}`) ?? 0) - qty)
    const shippingFaults = onlineOrders(world).flatMap((order) =>
      [...new Set(order.lines.map(({ skuId }) => skuId))].flatMap((skuId) => {
        const lines = order.lines.filter((line) => line.skuId === skuId)
        const [orderedQty, countedQty] = [total(lines, 'qty'), total(lines, 'checkQty')]
        const goneQty = goneByOrderSku.get(`${order.billCode}/${skuId}`) ?? 0
        const name = `${order.billCode}: ${catalogue(world).sku(skuId).productName}`
        if (goneQty !== (order.isShipped && !shippedBefore.has(order) ? orderedQty : 0))
          return [`${name}, ${goneQty} of ${orderedQty} have left`]
        return countedQty > orderedQty ? [`${name}, ${countedQty} of ${orderedQty} were counted`] : []
      }),
    )
    const boxFaults = pickUpOrders(world).flatMap((order) =>
      order.lines
        .filter(({ skuId, qty }) => packed(order, skuId) > qty)
        .map(({ skuId, qty }) => `${order.billCode}: ${packed(order, skuId)} of ${qty} ${skuId} lie in boxes`),
    )
    return [...shippingFaults, ...boxFaults]
  }
}
