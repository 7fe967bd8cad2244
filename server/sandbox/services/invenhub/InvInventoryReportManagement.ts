import { supplies } from '../../rooms/refill'
import { service } from '../../service'

export default service({ InvReoprt: supplies })
