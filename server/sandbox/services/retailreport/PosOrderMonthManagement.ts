import { salesByMonth, updatedNow } from '../../book/salesByTime'
import { service } from '../../service'

export default service(['Report'], { GetShopMonthPosOrderReport: salesByMonth, GetUpdateDateTime: updatedNow })
