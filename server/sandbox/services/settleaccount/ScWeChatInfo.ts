import { signingAddress } from '../../finance/partner'
import { service } from '../../service'

export default service(['APPFinance'], { GetSignContract: signingAddress })
