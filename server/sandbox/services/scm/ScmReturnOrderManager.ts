import { returnOrder, returnOut } from '../../bills/purchase/kinds'
import { purchaseMethods } from '../../bills/purchase/service'
import { forCounting, purchaseScan } from '../../scanJobs/purchases'
import { service, asResult } from '../../service'

const returns = purchaseMethods(returnOrder, 'scmReturnId')
const scan = purchaseScan({
  source: returnOrder,
  targetKind: returnOut,
  id: 'scmReturnOrderId',
  countedId: 'returnOrderId',
})

export default service(['supplyChainApp'], {
  ...returns.methods,
  Create: returns.save,
  Update: returns.save,
  QueryDataFilterReturnOut: returns.sourcesFor(returnOut),
  /** One return can be made from several orders of a supplier. */
  CreateByScmPo: (request) => returns.makeOf(request, request.input.scmPoIds),
  CreateDtlByScmPo: (request) => returns.addOf(request, request.input.scmPoIds),
  JointSearchScmPo: returns.before,
  JointSearchInvPurchaseReturnOut: returns.after(returnOut),
  QueryDataFirstTimeCreateROByApp: scan.sources,
  QueryScanDtl: scan.lines,
  CreateByScan: forCounting((request) => asResult(() => scan.begin(request)())),
})
