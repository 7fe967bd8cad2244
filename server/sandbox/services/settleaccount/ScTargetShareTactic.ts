import { planCalls } from '../../finance/targets'
import { service } from '../../service'

export default service(['APPFinance'], planCalls)
