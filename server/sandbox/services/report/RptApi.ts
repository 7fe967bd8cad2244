import { purchaseSummary } from '../../bills/purchase/inquiries'
import { refuse, service, type Method } from '../../service'

/** The reports by their names. */
const reports: Record<string, typeof purchaseSummary> = { procurementInvSummarySheet: purchaseSummary }

const run =
  (part: 'rows' | 'totals'): Method =>
  (request) =>
    (reports[request.input.apiCode] ?? refuse('报表不存在'))[part](request)

export default service({ GetAll: run('rows'), sum: run('totals') })
