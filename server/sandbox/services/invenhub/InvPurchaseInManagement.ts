import { stockIn } from '../../bills/purchase/kinds'
import { stockMethods } from '../../bills/purchase/stockService'
import { service, asResult } from '../../service'

const {
  methods,
  before: findSources,
  makeOf,
  addOf,
} = stockMethods(stockIn, {
  id: 'invPurchaseOrderId',
  codesId: 'purchaseInId',
  saved: 'purInBas',
  excess: 'checkInQtyValidityOutPuts',
})

export default service(['supplyChainApp'], {
  ...methods,
  UpdateAmount: () => null,
  QueryArrivalSKUQtyById: methods.openById,
  QueryArrivalSKUQty: methods.openBySku,
  JointSearchArrival: findSources,
  CreateByScmArrivalByApp: (request) => asResult(() => makeOf(request, request.input.scmArrivalIds)),
  CreateDtlByScmArrival: (request) => addOf(request, request.input.scmArrivalIds),
})
