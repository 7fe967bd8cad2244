import { points } from '../../guide/marketing'
import { service } from '../../service'

export default service(['guider'], { GetMyPoints: points })
