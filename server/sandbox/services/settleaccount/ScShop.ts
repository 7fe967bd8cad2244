import { shopCalls } from '../../finance/partner'
import { service } from '../../service'

export default service(['APPFinance'], shopCalls)
