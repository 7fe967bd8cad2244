import { updatedNow } from '../../book/salesByTime'
import { goodsSold, placeOfShop, provinces, theatres } from '../../book/daily'
import { service } from '../../service'

export default service(['Report'], {
  GetBiReportData: theatres,
  GetBiReportDataDtl: provinces,
  GetShopAndAreaName: placeOfShop,
  GetProductList: goodsSold(false),
  GetSkuList: goodsSold(true),
  GetUpdateDateTime: updatedNow,
})
