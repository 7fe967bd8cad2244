import { asked } from '../../../../../chain/answers'
import { acceptance, documentsOf, nextOf, plan } from '../../../../../chain/renovations'
import { service } from '../../../../../service'

const { found, detail, saved } = documentsOf(acceptance)
export default service(['chainApplications'], {
  queryRenovationAcceptance: asked(found),
  getRenovationAcceptanceDetail: asked(detail),
  addRenovationAcceptance: asked(saved),
  modifyRenovationAcceptance: asked(saved),
  getAcceptanceIdByPlanId: asked(nextOf(plan)),
})
