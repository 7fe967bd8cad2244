import { eventCalls } from '../../finance/events'
import { service } from '../../service'

export default service(['APPFinance'], eventCalls)
