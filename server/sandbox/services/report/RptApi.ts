import { purchaseSummary } from '../../bills/purchase/inquiries'
import { goodsReport } from '../../book/goodsReport'
import { grossProfitReport } from '../../book/grossProfit'
import { stockAges, stockStructure } from '../../inventory/age'
import { refuse, service, type Method } from '../../service'

/** The reports by name. */
const reports: Record<string, Record<'rows' | 'totals', Method>> = {
  procurementInvSummarySheet: purchaseSummary,
  WarehouseAgeanalysis: stockAges,
  APPBIInventoryStructureStock: stockStructure,
  appproductdetails: goodsReport,
  retail_gros_profit_analysis: grossProfitReport,
}

const run =
  (part: 'rows' | 'totals'): Method =>
  (request) =>
    (reports[request.input.apiCode] ?? refuse('报表不存在'))[part](request)

export default service(['APPBI', 'Report', 'APPFinance', 'supplyChainApp'], { GetAll: run('rows'), sum: run('totals') })
