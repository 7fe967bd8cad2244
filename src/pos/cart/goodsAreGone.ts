import { sellAsBefore } from '../sale/change'
import { newDelivery, sale } from '../sale/state'

/**
 * The last goods have left the cart: what comes next may be another customer's. What was said about the goods ends, and an
 * order that was fetched from hold waits there again. A return and a group's sale stay as they are.
 */
export function goodsAreGone() {
  if (sale.returnGoodsDatas || sale.groupPurchaseSalesData) return
  const { POSMainTableData: order, mayBeOnHold, memberDetail, sdPosCacheorderConsignees: delivery } = sale
  Object.assign(sale, {
    sdPosCacheorder: null,
    mayBeOnHold: false,
    invoicedataModel: null,
    storemainPageGetfoodCode: '',
    // Another size is sent to the same address. A shop where it would be fetched may lack that size.
    sdPosCacheorderConsignees: memberDetail && delivery.delivery === 1 ? delivery : newDelivery(),
  })
  Object.assign(order, { id: undefined, smallTicketNo: '', remark: '' })
  sellAsBefore()
  // The order on hold keeps its number.
  if (mayBeOnHold) order.billCode = ''
}
