import { shopsAsked } from '../../book/asked'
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
    return shop
      ? {
          shopId: shop.id,
          customerId: shop.customerId || shop.customerSupplierId,
          customerName: buyers(request.world).find(({ id }) => id === (shop.customerId || shop.customerSupplierId))
            ?.contactName,
        }
      : refuse('店铺不存在')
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
