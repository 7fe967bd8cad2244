import { reviewed } from '../../../../../chain/answers'
import { reviewsOf } from '../../../../../chain/renovations'
import { plan } from '../../../../../chain/renovationStages'
import { service } from '../../../../../service'

const { antiSend, antiAudit } = reviewsOf(plan)
export default service(['chainApplications'], { send: reviewed(antiSend), audit: reviewed(antiAudit) })
