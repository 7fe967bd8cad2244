import { updatedNow } from '../../book/byTime'
import {
  areasAsked,
  mustFind,
  profit,
  profitOfAreas,
  profitOfGoods,
  profitOfShop,
  profitOfShops,
} from '../../book/profit'
import { service, type Method } from '../../service'

const own =
  (method: Method): Method =>
  (request) => {
    mustFind(request.user, 'biStoreProfitReport')
    return method(request)
  }

export default service({
  GetUpdateDateTime: updatedNow,
  GetOpAreaList: own(areasAsked),
  GetBiStoreReportDataAll: own(profit),
  GetBiStoreReportData: own(profitOfAreas),
  GetBiStoreShopReportDateTotal: own(profit),
  GetBiStoreShopReportDate: own(profitOfShops),
  GetShopInfo: own(profitOfShop),
  GetShopProductList: own(profitOfGoods),
})
