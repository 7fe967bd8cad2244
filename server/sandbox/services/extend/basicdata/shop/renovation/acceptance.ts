import { asked } from '../../../../../chain/answers'
import { documentsOf, nextOf } from '../../../../../chain/renovations'
import { acceptance, plan } from '../../../../../chain/renovationStages'
import { service } from '../../../../../service'

const { found, detail, saved } = documentsOf(acceptance)
export default service(['chainApplications'], {
  queryRenovationAcceptance: asked(found),
  getRenovationAcceptanceDetail: asked(detail),
  addRenovationAcceptance: asked(saved),
  modifyRenovationAcceptance: asked(saved),
  getAcceptanceIdByPlanId: asked(nextOf(plan)),
})
