import { paged, type Request } from '../service'
import { customers } from '../world/customers'
import { amountOf, expensesOf } from './expenses'
import { leaderOf } from './leaders'
import { monthAsked } from './profit'
import { yuan } from './views'

/** What was booked for all shops of the question. */
export const expenseTotal = (request: Request) =>
  yuan(amountOf(expensesOf(request.world, monthAsked(request).shops, monthAsked(request))))

/** The dearest first. */
export function expensesOfShops(request: Request) {
  const { shops, ...span } = monthAsked(request)
  const rows = shops.map((shop) => ({
    shopId: shop.id,
    shopName: shop.shopName,
    customerName:
      customers(request.world).find(({ id }) => id === (shop.customerId || shop.customerSupplierId))?.contactName ?? '',
    marketingHead: leaderOf(shop.areaId),
    amount: yuan(amountOf(expensesOf(request.world, [shop], span))),
  }))
  return paged(
    rows.filter(({ amount }) => amount).sort((one, other) => other.amount - one.amount),
    request.input,
  )
}

/** What a shop has paid for. */
export function expensesOfShop(request: Request) {
  const { shops, ...span } = monthAsked(request)
  const lines = request.input.shopId ? expensesOf(request.world, shops, span) : []
  return lines.map(({ itemName, className, amount }) => ({
    expenseItemSubjectName: itemName,
    expenseItemSubjectClassName: className,
    expenseAmount: yuan(amount),
  }))
}
