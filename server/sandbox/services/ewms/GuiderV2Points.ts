import { points } from '../../guider/marketing'
import { service } from '../../service'

export default service(['guider'], { GetMyPoints: points })
