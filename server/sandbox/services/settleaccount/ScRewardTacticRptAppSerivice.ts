import { incentiveCalls } from '../../finance/analysis'
import { service } from '../../service'

export default service(['APPFinance'], incentiveCalls)
