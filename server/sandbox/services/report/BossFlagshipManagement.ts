import { retailOverview } from '../../book/companyReport'
import { areaChanges, areasBySales, salesBySource, shopChanges, shopsBySales } from '../../book/flagship'
import { service } from '../../service'

export default service({
  SearchFlagShipProfile: retailOverview, SearchFlagShipPosSale: salesBySource, SearchFlagShipTopSale: areasBySales,
  SearchFlagShipTopAreaShopSale: shopsBySales('topAreaStore'), SearchFlagShipPosShopSale: shopsBySales('posStore'),
  SearchFlagShipTopChange: areaChanges, SearchFlagShipTopShopRankPage: shopChanges,
})
