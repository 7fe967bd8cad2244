import { depositCalls } from '../../finance/partner'
import { service } from '../../service'

export default service(['APPFinance'], depositCalls)
