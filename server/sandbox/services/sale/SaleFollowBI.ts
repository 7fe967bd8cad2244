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
  /** A shop of the user's own, and who runs it. */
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
