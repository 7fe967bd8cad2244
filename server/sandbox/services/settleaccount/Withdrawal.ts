import { withdrawalCalls } from '../../finance/partner'
import { service } from '../../service'

export default service(withdrawalCalls)
