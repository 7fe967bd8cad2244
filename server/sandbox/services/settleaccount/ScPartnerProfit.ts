import { partnerProfitCalls } from '../../finance/payments'
import { service } from '../../service'

export default service(['APPFinance'], partnerProfitCalls)
