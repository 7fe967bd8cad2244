import { stock } from '../../engine/stock'
import { service, type Fields } from '../../service'
import {
  checkDay,
  dayRecord,
  dropRests,
  endDay,
  linePage,
  recordOf,
  recordPage,
  setRests,
  soldOutProducts,
  soldOutSkus,
} from '../../till/soldOut'
import { catalogue } from '../../world/catalogue'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPosSoldoutProductInvQty: ({ input, world }) => soldOutProducts(world, input.productIds as number[]),
  GetPosSoldoutSkuInvQty: ({ input, world }) => soldOutSkus(world, input.skus as Fields[]),
  GetShopSoldoutInfo: ({ world }) => dayRecord(world),
  GetShopInvProductQty({ input, world }) {
    const stockId = world.shops.find(({ id }) => id === Number(input.shopId))?.stockId ?? 0
    return catalogue(world).skus.filter(({ skuId }) => stock(world).qty(stockId, skuId) > 0).length
  },
  GetProductList: ({ input, world }) => linePage(world, input),
  GetList: ({ input, world }) => recordPage(world, input),
  Get: ({ input, world }) => recordOf(world, input.id),
  Create: setRests,
  BatchDeletdedProduct: ({ input, world }) => dropRests(world, input),
  UpdateSoldoutStatus: ({ input, world }) => checkDay(world, input.id),
  ClosingBusiness: ({ world }) => endDay(world),
})
