import { settlementCalls } from '../../finance/settlement'
import { service } from '../../service'

export default service(['APPFinance'], settlementCalls)
