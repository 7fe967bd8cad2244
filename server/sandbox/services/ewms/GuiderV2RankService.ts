import { ranking } from '../../guide/figures'
import { service } from '../../service'

export default service({ Fans: ranking('fans'), Sale: ranking('sale'), Member: ranking('member') })
