import { arrival, stockIn } from '../../bills/purchase/kinds'
import { takeRows } from '../../bills/purchase/lines'
import { purchaseMethods } from '../../bills/purchase/service'
import { totals } from '../../bills/purchase/views'
import { forCounting, later, purchaseScan } from '../../scanJobs/purchases'
import { anyCase, service, type Fields } from '../../service'

const arrivals = purchaseMethods(arrival, 'scmArrivalOrderId')
const scan = purchaseScan({
  source: arrival,
  targetKind: stockIn,
  id: 'scmArrivalOrderId',
  countedId: 'arrivalOrderId',
})

export default service(['supplyChainApp'], {
  ...arrivals.methods,
  Update: arrivals.save,
  /** The body is the list of typed quantities. */
  UpdateByApp(request) {
    const rows = (request.body as Fields[]).map(anyCase)
    const bill = arrivals.change(request, request.input.arrivalOrderId, (copy) =>
      takeRows(request.world, arrival, copy, rows, false),
    )
    return { ...totals(bill), sum: totals(bill).qty }
  },
  QueryDataFilterIn: arrivals.sourcesFor(stockIn),
  CreateByScmPo: (request) => arrivals.makeOf(request, request.input.scmPoIds),
  CreateDtlByScmPo: (request) => arrivals.addOf(request, request.input.scmPoIds),
  JointSearchScmPo: arrivals.before,
  JointSearchInv: arrivals.after(stockIn),
  QueryDataFirstTimeCreateInByApp: scan.sources,
  QueryScanDtl: scan.lines,
  CreateByScan: forCounting(later(scan.begin)),
})
