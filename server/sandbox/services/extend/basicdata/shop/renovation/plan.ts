import { asked } from '../../../../../chain/answers'
import { documentsOf, nextOf } from '../../../../../chain/renovations'
import { application, plan } from '../../../../../chain/renovationStages'
import { service } from '../../../../../service'

const { found, detail, saved } = documentsOf(plan)
export default service(['chainApplications'], {
  queryRenovationPlan: asked(found),
  getRenovationPlanDetail: asked(detail),
  addRenovationPlan: asked(saved),
  modifyRenovationPlan: asked(saved),
  getPlanIdByReportId: asked(nextOf(application)),
})
