import { targetCalls } from '../../finance/targets'
import { service } from '../../service'

export default service(['APPFinance'], targetCalls)
