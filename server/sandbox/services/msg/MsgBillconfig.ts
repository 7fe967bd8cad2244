import { list, one } from '../../messages'
import { service } from '../../service'

export default service({ GetBillMsgPageList: list, GetMsgInfo: one })
