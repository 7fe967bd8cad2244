import { batchList } from '../../inventory/batchList'
import { service } from '../../service'

export default service(['ShopTools'], { GetAll: batchList })
