import { updatedNow } from '../../book/salesByTime'
import { areasAsked, profit, profitOfAreas, profitOfGoods, profitOfShop, profitOfShops } from '../../book/profit'
import { service } from '../../service'

export default service(['biStoreProfitReport'], {
  GetUpdateDateTime: updatedNow,
  GetOpAreaList: areasAsked,
  GetBiStoreReportDataAll: profit,
  GetBiStoreReportData: profitOfAreas,
  GetBiStoreShopReportDateTotal: profit,
  GetBiStoreShopReportDate: profitOfShops,
  GetShopInfo: profitOfShop,
  GetShopProductList: profitOfGoods,
})
