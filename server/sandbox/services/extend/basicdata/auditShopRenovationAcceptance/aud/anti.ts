import { reviewed } from '../../../../../chain/answers'
import { reviewsOf } from '../../../../../chain/renovations'
import { acceptance } from '../../../../../chain/renovationStages'
import { service } from '../../../../../service'

const { antiSend, antiAudit } = reviewsOf(acceptance)
export default service(['chainApplications'], { send: reviewed(antiSend), audit: reviewed(antiAudit) })
