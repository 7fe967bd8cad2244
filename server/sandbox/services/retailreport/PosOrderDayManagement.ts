import { salesByDay, updatedNow } from '../../book/byTime'
import { service } from '../../service'

export default service(['Report'], { GetShopDayPosOrderReport: salesByDay, GetUpdateDateTime: updatedNow })
