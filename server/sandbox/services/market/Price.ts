import { only, service, type Fields, type Request } from '../../service'
import { asSeenBy } from '../../engine/products'
import { money } from '../../engine/views'
import { wholePrice } from '../../bills/newProduct'
import { goodsOfCode } from '../../till/goods'
import { unitPrices } from '../../wholesale/prices'
import { productPage, skuPage } from '../../till/goodsList'
import { colourPrices, skuPrices } from '../../till/priceList'
import { catalogue } from '../../world/catalogue'

const prices = ({ input, world }: Request) =>
  (input.newestPriceProductDto as Fields[]).map(({ id }) => {
    const { skuId, retailPrice } = catalogue(world).sku(id)
    return { id: skuId, skuId, retailPrice }
  })

/** All functions that sell, order or move goods. */
const menus = ['ShopTools', 'MPOS', 'WholesaleApp', 'APP-StoreTerminal', 'APP-SmartVendingMachine']

export default service(menus, {
  /** Every device that scans goods requests the price, even for suppliers, who may not see it. */
  GetRetailPrice: only([...menus, 'supplyChainApp'], (request) =>
    prices(request).map((row) => asSeenBy(request.user, row)),
  ),
  GetWholePrice: (request) =>
    prices(request).map(({ skuId, retailPrice }) => ({
      skuId,
      price: retailPrice,
      wholePrice: wholePrice(request.world, skuId),
    })),
  /** In the currency of a wholesale bill. */
  GetNewRetailAndWholePrice: (request) =>
    prices(request).map(({ skuId }) => ({
      id: skuId,
      skuId,
      ...unitPrices(request.world, skuId, request.input.currencyId),
    })),
  GetProductInfoByBarcodeSinge: ({ input, world }) => goodsOfCode(world, input),
  /** Shops pay 60 percent of the price of materials and props. */
  GetPropWholePrice: (request) =>
    prices(request).map(({ skuId, retailPrice }) => ({ skuId, wholePrice: money(retailPrice * 0.6) })),
  GetPosSkuPage: ({ input, world }) => skuPage(world, input),
  GetPosProductPage: ({ input, world }) => productPage(world, input),
  GetPosInvSalePriceList: ({ input, world }) => skuPrices(world, input),
  GetSkcPosInvSalePriceList: ({ input, world }) => colourPrices(world, input),
})
