import { asked, reviewed } from '../../../../chain/answers'
import { reviewsOf } from '../../../../chain/renovations'
import { application } from '../../../../chain/renovationStages'
import { service } from '../../../../service'

const { send, audit, retrieval, voided, stop, remove } = reviewsOf(application)
export default service(['chainApplications'], {
  send: reviewed(send),
  audit: reviewed(audit),
  retrieval: reviewed(retrieval),
  voided: reviewed(voided),
  stop: reviewed(stop),
  delete: asked(remove),
})
