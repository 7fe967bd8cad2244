import { reviewed } from '../../../../../chain/answers'
import { plan, reviewsOf } from '../../../../../chain/renovations'
import { service } from '../../../../../service'

const { antiSend, antiAudit } = reviewsOf(plan)
export default service(['chainApplications'], { send: reviewed(antiSend), audit: reviewed(antiAudit) })
