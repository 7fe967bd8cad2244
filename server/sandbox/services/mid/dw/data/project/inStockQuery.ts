import { goodsDetails, promotionsOfGoods, stockOfGoods } from '../../../../../inventory/goodsQuery'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  stockQueryNew: stockOfGoods,
  stockQueryNewSalesman: stockOfGoods,
  stockQuery: goodsDetails,
  promotionQuery: promotionsOfGoods,
})
