import type { Fields } from '../service'
import type { World } from '../world'
import { couponSale } from './saleTypes'

/** Fields of a cart's line that only the app uses. Back ends neither know nor store them. */
const ofCart = [
  'lineId',
  'typedPrice',
  'heldPrice',
  'agreedQty',
  'takesOver',
  'giftsPerUnit',
  'giftSkuIds',
  'wantsNoActivity',
]

/** The order of a request, as it is kept. */
export const sentOrder = ({ sdPosOrderInputDto }: Fields): Fields =>
  JSON.parse(JSON.stringify(sdPosOrderInputDto ?? {}), (name, value) => (ofCart.includes(name) ? undefined : value))

/** The prices that cashiers have typed, or that goods were held with, line by line. Only the rules read this. */
const givenPrices = (world: Pick<World, 'keep'>) =>
  world.keep('givenPrices', () => new Map<string, (number | undefined)[]>())
// An order on hold may have the same number as one that was sold since.
const nameOf = ({ billCode, isPending }: Fields) => `${isPending ? 'held ' : ''}${String(billCode)}`
export const givenPricesOf = (world: Pick<World, 'keep'>, order: Fields) => givenPrices(world).get(nameOf(order)) ?? []
export const isPricedByHand = (world: Pick<World, 'keep'>, order: Fields) =>
  givenPricesOf(world, order).some((price) => price !== undefined)
export function notePrices(world: World, { sdPosOrderInputDto: order }: Fields) {
  // An exchange coupon's price is written like a typed one.
  const givenOf = ({ typedPrice, heldPrice, saleTypeID }: Fields) =>
    ((saleTypeID === couponSale ? undefined : typedPrice) ?? heldPrice) as number | undefined
  givenPrices(world).set(nameOf(order as Fields), ((order as Fields).detailList as Fields[]).map(givenOf))
}
