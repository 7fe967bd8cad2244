import { returnOut } from '../../bills/purchase/kinds'
import { stockMethods } from '../../bills/purchase/stockService'
import { service, asResult } from '../../service'

const {
  methods,
  before: findSources,
  makeOf,
  addOf,
} = stockMethods(returnOut, {
  id: 'purchaseReturnOutId',
  codesId: 'purchaseReturnOutId',
  saved: 'purROBas',
  excess: 'checkReturnQtyValidityOutPuts',
})

export default service(['supplyChainApp'], {
  ...methods,
  QueryReturnOrderSKUQtyById: methods.openById,
  QueryReturnOrderSKUQty: methods.openBySku,
  JointSearchScmReturnOrder: findSources,
  CreateByScmReturnOrderByApp: (request) => asResult(() => makeOf(request, request.input.scmReturnOrderIds)),
  CreateDtlByScmReturnOrder: (request) => addOf(request, request.input.scmReturnOrderIds),
})
