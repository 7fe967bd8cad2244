import type { Fields } from '../service'
import type { World } from '../world'
import { couponSale } from './saleTypes'

/** What only the app means by a line of its cart: a back end doesn't know these fields, and doesn't keep them. */
const ofCart = ['lineId', 'typedPrice', 'heldPrice', 'agreedQty', 'takesOver', 'giftsPerUnit']

/** The order of a request, as it is kept. */
export const sentOrder = ({ sdPosOrderInputDto }: Fields): Fields =>
  JSON.parse(JSON.stringify(sdPosOrderInputDto ?? {}), (name, value) => (ofCart.includes(name) ? undefined : value))

/** Orders with a price that a cashier has typed, or typed before they were on hold: for the rules alone. */
export const pricedByHand = (world: Pick<World, 'keep'>) => world.keep('pricedByHand', () => [] as string[])
export function notePrices(world: World, { sdPosOrderInputDto }: Fields) {
  const { billCode, detailList } = sdPosOrderInputDto as { billCode: string; detailList: Fields[] }
  // An exchange coupon's price is written like a typed one.
  const isTyped = ({ typedPrice, heldPrice, saleTypeID }: Fields) =>
    heldPrice !== undefined || (typedPrice !== undefined && saleTypeID !== couponSale)
  if (detailList.some(isTyped)) pricedByHand(world).push(billCode)
}
