import { total } from '../engine/views'
import { orders } from '../till/orders'
import { drinks } from '../till/papers'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

interface Ticket {
  at: number
  text: string
}

/** How many pieces of these goods a ticket names: a line such as "2  美式咖啡". */
const piecesOn = (text: string, name: string) =>
  text.split('\n').reduce((sum, line) => {
    const [qty, ...goods] = line.trim().split(/\s+/)
    return goods.join(' ') === name ? sum + Number(qty) : sum
  }, 0)

/** Every paid drink was on a kitchen ticket. The kitchen may also have made drinks that were then cancelled. */
export function kitchenRule(world: World, fetchTickets: () => Promise<Ticket[]>) {
  const earlierOrders = new Set(orders(world))
  const { sku, skus } = catalogue(world)
  const tickets = new Map<string, string>()
  const unmade = () =>
    drinks(world).flatMap((id) => {
      const { productName } = skus.find(({ productId }) => productId === id)!
      const lines = orders(world).flatMap((order) => (earlierOrders.has(order) ? [] : order.detailList))
      const soldQty = total(
        lines.filter(({ skuId, qty, sourceBillNo }) => qty > 0 && !sourceBillNo && sku(skuId).productId === id),
        'qty',
      )
      const ticketQty = [...tickets.values()].reduce((sum, text) => sum + piecesOn(text, productName), 0)
      return soldQty > ticketQty ? [`${soldQty} × ${productName} are sold, and the kitchen knows of ${ticketQty}`] : []
    })
  return async () => {
    if (!unmade().length) return []
    for (const { at, text } of await fetchTickets()) tickets.set(`${at} ${text}`, text)
    return unmade()
  }
}
