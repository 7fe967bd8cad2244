import { service } from '../../service'
import { stocks } from '../../world/stocks'

/** Between which warehouses a shop may move goods without paperwork. */
const partners: Record<number, number[]> = { 11: [22], 12: [21, 23] }

export default service(['ShopTools'], {
  GetTaxFreeConfigStockByShops: ({ input, world }) =>
    stocks(world)
      .filter((stock) => partners[Number(input.shopId)]?.includes(stock.id))
      .map(({ id, stockName, stockCode, stockTypeId }) => ({ stockId: id, stockName, stockCode, stockTypeId })),
})
