import { shopsAsked } from '../../book/requestedShops'
import { bill } from '../../book/bills'
import { dateOf, dayAt, startOf } from '../../world/clock'
import { sumOf } from '../../book/sums'
import { anyCase, service } from '../../service'

export default service(['Report', 'APP-StoreTerminal'], {
  Get: bill,
  /** The takings of a shop, or of all shops of a customer, in this year. */
  GetShopOrCustomerShopActualPayamount(request) {
    const { shopId, customerId } = request.input
    const shops = shopsAsked({ ...request, input: anyCase(shopId ? { shopId } : { customerSupplierId: customerId }) })
    return sumOf(request.world, { shops, from: startOf(dayAt(dateOf().year, 1, 1)), until: Date.now() }).amount / 100
  },
})
