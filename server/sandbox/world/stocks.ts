import type { World } from './index'

/** A warehouse: the central one, and one behind each shop. */
export interface Stock {
  id: number
  stockName: string
  stockCode: string
  stockTypeId: number
  ouId: number
}

const stock = (id: number, stockName: string): Stock => ({ id, stockName, stockCode: `CK${id}`, stockTypeId: 1, ouId: 3 })

export const stocks = (world: Pick<World, 'keep' | 'shops'>) =>
  world.keep('stocks', () => [stock(20, '中心仓'), ...world.shops.map((shop) => stock(shop.stockId, shop.stockName))])
