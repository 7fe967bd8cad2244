import { paymentCalls } from '../../finance/payments'
import { service } from '../../service'

export default service(['APPFinance'], paymentCalls)
