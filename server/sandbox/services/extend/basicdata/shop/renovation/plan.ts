import { asked } from '../../../../../chain/answers'
import { application, documentsOf, nextOf, plan } from '../../../../../chain/renovations'
import { service } from '../../../../../service'

const { found, detail, saved } = documentsOf(plan)
export default service(['chainApplications'], {
  queryRenovationPlan: asked(found),
  getRenovationPlanDetail: asked(detail),
  addRenovationPlan: asked(saved),
  modifyRenovationPlan: asked(saved),
  getPlanIdByReportId: asked(nextOf(application)),
})
