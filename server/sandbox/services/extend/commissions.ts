import { commissionsOfGoods } from '../../inventory/goodsQuery'
import { service } from '../../service'

export default service(['Report', 'ShopTools'], {
  'sc/sale-commission/tactic/product-filter/match-tactics': commissionsOfGoods,
})
