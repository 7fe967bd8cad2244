import { asked, reviewed } from '../../chain/answers'
import { documentCalls, nextOf, reviewsOf } from '../../chain/renovations'
import { acceptance, application, plan, type Stage } from '../../chain/renovationStages'
import { service } from '../../service'

const [applications, plans, acceptances] = [application, plan, acceptance].map(documentCalls)

/** The steps of a document's review, below the address of its stage. */
function reviewsAt(address: string, stage: Stage) {
  const { send, antiSend, audit, antiAudit, retrieval, voided, stop, remove } = reviewsOf(stage)
  return {
    [`${address}/send`]: reviewed(send),
    [`${address}/anti/send`]: reviewed(antiSend),
    [`${address}/audit`]: reviewed(audit),
    [`${address}/anti/audit`]: reviewed(antiAudit),
    [`${address}/retrieval`]: reviewed(retrieval),
    [`${address}/voided`]: reviewed(voided),
    [`${address}/stop`]: reviewed(stop),
    [`${address}/delete`]: asked(remove),
  }
}

export default service(['chainApplications'], {
  'basicdata/shop/renovation/queryRenovationReport': asked(applications.found),
  'basicdata/shop/renovation/getRenovationReportDetail': asked(applications.detail),
  'basicdata/shop/renovation/addRenovationReport': asked(applications.saved),
  'basicdata/shop/renovation/modifyRenovationReport': asked(applications.saved),
  ...reviewsAt('basicdata/auditShopRenovationReport/aud', application),

  'basicdata/shop/renovation/plan/queryRenovationPlan': asked(plans.found),
  'basicdata/shop/renovation/plan/getRenovationPlanDetail': asked(plans.detail),
  'basicdata/shop/renovation/plan/addRenovationPlan': asked(plans.saved),
  'basicdata/shop/renovation/plan/modifyRenovationPlan': asked(plans.saved),
  'basicdata/shop/renovation/plan/getPlanIdByReportId': asked(nextOf(application)),
  ...reviewsAt('basicdata/auditShopRenovationPlan/aud', plan),

  'basicdata/shop/renovation/acceptance/queryRenovationAcceptance': asked(acceptances.found),
  'basicdata/shop/renovation/acceptance/getRenovationAcceptanceDetail': asked(acceptances.detail),
  'basicdata/shop/renovation/acceptance/addRenovationAcceptance': asked(acceptances.saved),
  'basicdata/shop/renovation/acceptance/modifyRenovationAcceptance': asked(acceptances.saved),
  'basicdata/shop/renovation/acceptance/getAcceptanceIdByPlanId': asked(nextOf(plan)),
  ...reviewsAt('basicdata/auditShopRenovationAcceptance/aud', acceptance),
})
