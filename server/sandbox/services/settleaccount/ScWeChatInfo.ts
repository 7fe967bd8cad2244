import { signingAddress } from '../../finance/partner'
import { service } from '../../service'

export default service({ GetSignContract: signingAddress })
