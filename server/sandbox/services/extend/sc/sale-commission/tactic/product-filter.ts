import { commissionsOfGoods } from '../../../../../inventory/goodsQuery'
import { service } from '../../../../../service'

export default service(['Report', 'ShopTools'], { 'match-tactics': commissionsOfGoods })
