import { salesByMonth, updatedNow } from '../../book/byTime'
import { service } from '../../service'

export default service(['Report'], { GetShopMonthPosOrderReport: salesByMonth, GetUpdateDateTime: updatedNow })
