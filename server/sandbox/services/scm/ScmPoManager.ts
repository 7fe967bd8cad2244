import { arrival, purchaseOrder } from '../../bills/purchase/kinds'
import { purchaseMethods, told } from '../../bills/purchase/service'
import { service } from '../../service'

const orders = purchaseMethods(purchaseOrder, 'scmPoId')
const arrivals = purchaseMethods(arrival, 'scmArrivalOrderId')

export default service({
  ...orders.methods,
  Create: orders.save,
  Update: orders.save,
  QueryDataFilterArrivalOrder: orders.sources,
  JointSearchArrivalOrder: orders.after,
  JointSearchInvPurchaseIn: orders.afterNext,
  /** Makes an arrival of what has not arrived yet. */
  Circulation: (request) => told(() => arrivals.makeOf(request, request.input.id)),
})
