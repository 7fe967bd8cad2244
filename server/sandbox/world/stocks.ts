import type { World } from './index'

/** A warehouse: the central ones, one behind each shop, and a customer's. */
export interface Stock {
  id: number
  stockName: string
  stockCode: string
  /** 1 means the warehouse of a shop. */
  stockTypeId: number
  ouId: number
  /** The nature of the shop to which the warehouse belongs; 0 for the company's own warehouses. */
  workPropertyId: number
  /** The customer whose goods are in the warehouse; 0 means none. */
  customerSupplierId: number
  /** Whether damaged goods are returned to this warehouse. */
  isDefective: boolean
  status: number
  sent?: Record<string, unknown>
}

const stock = (id: number, stockName: string, more: Partial<Stock> = {}): Stock => ({
  id,
  stockName,
  stockCode: `CK${id}`,
  stockTypeId: 1,
  ouId: 3,
  workPropertyId: 0,
  customerSupplierId: 0,
  isDefective: false,
  status: 1,
  ...more,
})

export const stocks = (world: Pick<World, 'keep' | 'shops'>) =>
  world.keep('stocks', () => [
    stock(20, '中心仓', { stockTypeId: 0 }),
    stock(11, '周转仓', { stockTypeId: 0 }),
    ...world.shops.map((shop) =>
      stock(shop.stockId, shop.stockName, {
        workPropertyId: shop.shopWorkPropertyid,
        customerSupplierId: shop.customerSupplierId,
      }),
    ),
    stock(24, '晨光服饰商行仓', { workPropertyId: 1, customerSupplierId: 501 }),
    stock(25, '残次仓', { stockTypeId: 0, isDefective: true }),
  ])

/** The organisation to which a warehouse belongs. */
export const ouOfStock = (world: Pick<World, 'keep' | 'shops'>, stockId: unknown) =>
  stocks(world).find(({ id }) => id === Number(stockId))?.ouId
