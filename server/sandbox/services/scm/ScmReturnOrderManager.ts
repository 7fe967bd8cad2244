import { returnOrder, returnOut } from '../../bills/purchase/kinds'
import { purchaseMethods } from '../../bills/purchase/service'
import { service } from '../../service'

const returns = purchaseMethods(returnOrder, 'scmReturnId')

export default service({
  ...returns.methods,
  Create: returns.save,
  Update: returns.save,
  QueryDataFilterReturnOut: returns.sourcesFor(returnOut),
  /** Several orders of one supplier may go into one return. */
  CreateByScmPo: (request) => returns.makeOf(request, request.input.scmPoIds),
  CreateDtlByScmPo: (request) => returns.addOf(request, request.input.scmPoIds),
  JointSearchScmPo: returns.before,
  JointSearchInvPurchaseReturnOut: returns.after(returnOut),
})
