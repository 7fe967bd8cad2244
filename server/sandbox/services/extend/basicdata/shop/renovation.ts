import { asked } from '../../../../chain/answers'
import { documentsOf } from '../../../../chain/renovations'
import { application } from '../../../../chain/renovationStages'
import { service } from '../../../../service'

const { found, detail, saved } = documentsOf(application)
export default service(['chainApplications'], {
  queryRenovationReport: asked(found),
  getRenovationReportDetail: asked(detail),
  addRenovationReport: asked(saved),
  modifyRenovationReport: asked(saved),
})
