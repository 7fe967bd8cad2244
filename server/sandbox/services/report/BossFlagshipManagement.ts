import { retailOverview } from '../../book/companyReport'
import { areaChanges, areasBySales, salesBySource, shopChanges, shopsBySales } from '../../book/salesByArea'
import { grossSales } from '../../book/wholesaleReport'
import { service } from '../../service'

export default service(['APPBI'], {
  SearchFlagShipProfile: retailOverview,
  SearchFlagShipSale: grossSales,
  SearchFlagShipPosSale: salesBySource,
  SearchFlagShipTopSale: areasBySales,
  SearchFlagShipTopAreaShopSale: shopsBySales('topAreaStore'),
  SearchFlagShipPosShopSale: shopsBySales('posStore'),
  SearchFlagShipTopChange: areaChanges,
  SearchFlagShipTopShopRankPage: shopChanges,
})
