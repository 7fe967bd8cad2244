import { billCode as newCode } from '../engine/bills'
import type { Fields } from '../service'
import type { World } from '../world'

/** A sale. Its lines and payments are kept as the till sent them. */
export interface Order extends Fields {
  id: number
  billCode: string
  billDate: string
  shopID: number
  detailList: Fields[]
  scPayList: Fields[]
  printCount: number
}

export const orders = (world: Pick<World, 'keep'>) => world.keep('posOrders', () => [] as Order[])

/** Sales that the back end has refused to save, and why. Only the rules read this. */
export const refusedOrders = (world: Pick<World, 'keep'>) =>
  world.keep('refusedOrders', () => [] as { order: Fields; why: string }[])

/** The last order of the member with this card. */
export const lastBought = (world: Pick<World, 'keep'>, cardCode: string) =>
  orders(world)
    .filter(({ mbCardCode, detailList }) => mbCardCode === cardCode && detailList.some(({ qty }) => Number(qty) > 0))
    .reduce<Order | undefined>((last, order) => (last && last.billDate > order.billDate ? last : order), undefined)

/** A number for an order that may still be made. */
export const newBillCode = (world: World, at?: Date) => newCode(world, 'XS', at)
