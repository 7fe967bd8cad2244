import { areaName, shopsAsked } from '../../book/requestedShops'
import { buyers } from '../../book/wholesale'
import {
  orderedByCustomer,
  orderedByGoods,
  orderedByManager,
  orderedSummary,
  ordersOfGoods,
} from '../../book/orderTracking'
import { refuse, service } from '../../service'

export default service(['Report'], {
  /** One of the user's shops, with the customer who runs it. */
  GetShopDetails(request) {
    const [shop] = Number(request.input.shopId) ? shopsAsked(request) : []
    if (!shop) return refuse('店铺不存在')
    const customerId = shop.customerId || shop.customerSupplierId
    return {
      shopId: shop.id,
      customerId,
      customerName: buyers(request.world).find(({ id }) => id === customerId)?.contactName,
      opAreaId1: shop.theatreId,
      opAreaName1: areaName(shop.theatreId),
      opAreaId2: shop.areaId,
      opAreaName2: areaName(shop.areaId),
    }
  },
  SearchSummaryData: orderedSummary,
  SummaryByWarZoneManager: orderedSummary,
  SummaryByCustomer: orderedSummary,
  SummaryBySoProduct: orderedSummary,
  GetSummaryList: orderedByManager,
  GetCustomerList: orderedByCustomer,
  GetGoodsList: orderedByGoods,
  GetOrderList: ordersOfGoods,
})
