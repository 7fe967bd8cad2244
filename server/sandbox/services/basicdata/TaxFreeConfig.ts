import { service } from '../../service'
import { stocks } from '../../world/stocks'

/** The warehouses between which a shop may move goods without an invoice. */
const partners: Record<number, number[]> = { 11: [22], 12: [21, 23] }

export default service(['ShopTools'], {
  GetTaxFreeConfigStockByShops: ({ input, world }) =>
    stocks(world)
      .filter((stock) => partners[Number(input.shopId)]?.includes(stock.id))
      .map(({ id, stockName, stockCode, stockTypeId }) => ({ stockId: id, stockName, stockCode, stockTypeId })),
})
