import { reviewed } from '../../../../../chain/answers'
import { reviewsOf } from '../../../../../chain/renovations'
import { application } from '../../../../../chain/renovationStages'
import { service } from '../../../../../service'

const { antiSend, antiAudit } = reviewsOf(application)
export default service(['chainApplications'], { send: reviewed(antiSend), audit: reviewed(antiAudit) })
