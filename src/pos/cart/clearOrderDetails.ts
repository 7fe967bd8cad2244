import { patch } from '@/common'
import { restoreSalesman } from '../sale/change'
import { newDelivery, sale } from '../sale/state'

/**
 * Runs when the last goods have left the cart, as the next goods may be another customer's. Clears what was entered for
 * the goods. An order that was fetched from hold is left on hold. A return and a group's sale stay as they are.
 */
export function clearOrderDetails() {
  if (sale.returnGoodsDatas || sale.groupPurchaseSalesData) return
  const { POSMainTableData: order, mayBeOnHold, memberDetail, sdPosCacheorderConsignees: delivery } = sale
  patch(sale, {
    sdPosCacheorder: null,
    mayBeOnHold: false,
    invoicedataModel: null,
    storemainPageGetfoodCode: '',
    // Another size is sent to the same address. A pick-up shop isn't kept, because it may lack that size.
    sdPosCacheorderConsignees: memberDetail && delivery.delivery === 1 ? delivery : newDelivery(),
  })
  patch(order, { id: undefined, smallTicketNo: '', remark: '' })
  restoreSalesman()
  // The order on hold keeps its number.
  if (mayBeOnHold) order.billCode = ''
}
