import { salesByDay, updatedNow } from '../../book/byTime'
import { service } from '../../service'

export default service({ GetShopDayPosOrderReport: salesByDay, GetUpdateDateTime: updatedNow })
