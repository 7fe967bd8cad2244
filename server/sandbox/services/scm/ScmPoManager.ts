import { orderDetail } from '../../bills/purchase/inquiries'
import { arrival, purchaseOrder, returnOrder, stockIn } from '../../bills/purchase/kinds'
import { purchaseMethods } from '../../bills/purchase/service'
import { asResult } from '../../service'
import { service } from '../../service'

const orders = purchaseMethods(purchaseOrder, 'scmPoId')
const arrivals = purchaseMethods(arrival, 'scmArrivalOrderId')

export default service(['supplyChainApp'], {
  ...orders.methods,
  GetBillDetailListByApp: orderDetail,
  Create: orders.save,
  Update: orders.save,
  QueryDataFilterArrivalOrder: orders.sourcesFor(arrival),
  QueryDataFilterReturnOrder: orders.sourcesFor(returnOrder),
  JointSearchArrivalOrder: orders.after(arrival),
  JointSearchInvPurchaseIn: orders.after(arrival, stockIn),
  /** Makes an arrival of everything that has not arrived. */
  Circulation: (request) => asResult(() => arrivals.makeOf(request, request.input.id)),
})
