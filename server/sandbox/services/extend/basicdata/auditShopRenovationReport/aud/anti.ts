import { reviewed } from '../../../../../chain/answers'
import { application, reviewsOf } from '../../../../../chain/renovations'
import { service } from '../../../../../service'

const { antiSend, antiAudit } = reviewsOf(application)
export default service(['chainApplications'], { send: reviewed(antiSend), audit: reviewed(antiAudit) })
