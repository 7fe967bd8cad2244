import { salesByMonth, updatedNow } from '../../book/byTime'
import { service } from '../../service'

export default service({ GetShopMonthPosOrderReport: salesByMonth, GetUpdateDateTime: updatedNow })
