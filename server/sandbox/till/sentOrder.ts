import type { Fields } from '../service'
import type { World } from '../world'
import { couponSale } from './saleTypes'

/** What only the app means by a line of its cart: a back end doesn't know these fields, and doesn't keep them. */
const ofCart = ['lineId', 'typedPrice', 'heldPrice', 'agreedQty', 'takesOver', 'giftsPerUnit']

/** The order of a request, as it is kept. */
export const sentOrder = ({ sdPosOrderInputDto }: Fields): Fields =>
  JSON.parse(JSON.stringify(sdPosOrderInputDto ?? {}), (name, value) => (ofCart.includes(name) ? undefined : value))

/** The prices that cashiers have typed, or that goods were held with, line by line: for the rules alone. */
const givenPrices = (world: Pick<World, 'keep'>) =>
  world.keep('givenPrices', () => new Map<string, (number | undefined)[]>())
export const givenPricesOf = (world: Pick<World, 'keep'>, billCode: string) => givenPrices(world).get(billCode) ?? []
export const isPricedByHand = (world: Pick<World, 'keep'>, billCode: string) =>
  givenPricesOf(world, billCode).some((price) => price !== undefined)
export function notePrices(world: World, { sdPosOrderInputDto }: Fields) {
  const { billCode, detailList } = sdPosOrderInputDto as { billCode: string; detailList: Fields[] }
  // An exchange coupon's price is written like a typed one.
  const givenOf = ({ typedPrice, heldPrice, saleTypeID }: Fields) =>
    ((saleTypeID === couponSale ? undefined : typedPrice) ?? heldPrice) as number | undefined
  givenPrices(world).set(billCode, detailList.map(givenOf))
}
