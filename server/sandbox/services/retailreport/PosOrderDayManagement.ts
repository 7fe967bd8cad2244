import { salesByDay, updatedNow } from '../../book/salesByTime'
import { service } from '../../service'

export default service(['Report'], { GetShopDayPosOrderReport: salesByDay, GetUpdateDateTime: updatedNow })
