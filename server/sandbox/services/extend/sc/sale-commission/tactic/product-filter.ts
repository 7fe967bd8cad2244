import { commissionsOfGoods } from '../../../../../inventory/goodsQuery'
import { service } from '../../../../../service'

export default service({ 'match-tactics': commissionsOfGoods })
