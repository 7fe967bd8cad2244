import { reviewed } from '../../../../../chain/answers'
import { acceptance, reviewsOf } from '../../../../../chain/renovations'
import { service } from '../../../../../service'

const { antiSend, antiAudit } = reviewsOf(acceptance)
export default service(['chainApplications'], { send: reviewed(antiSend), audit: reviewed(antiAudit) })
