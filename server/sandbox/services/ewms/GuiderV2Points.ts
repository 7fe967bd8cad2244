import { points } from '../../guide/marketing'
import { service } from '../../service'

export default service({ GetMyPoints: points })
