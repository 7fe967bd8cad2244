// Answers 费用报表.
import { paged, type Request } from '../service'
import { customers } from '../world/customers'
import { amountOf, expensesOf } from './expenses'
import { leaderOf } from './leaders'
import { profitQuestion } from './profit'
import { yuan } from './ratios'

/** The expenses of all requested shops together. */
export const expenseTotal = (request: Request) =>
  yuan(amountOf(expensesOf(request.world, profitQuestion(request).shops, profitQuestion(request))))

/** The expenses of each shop, the highest first. */
export function expensesOfShops(request: Request) {
  const { shops, ...span } = profitQuestion(request)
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

/** The expenses of a shop by item. */
export function expensesOfShop(request: Request) {
  const { shops, ...span } = profitQuestion(request)
  const lines = request.input.shopId ? expensesOf(request.world, shops, span) : []
  return lines.map(({ itemName, className, amount }) => ({
    expenseItemSubjectName: itemName,
    expenseItemSubjectClassName: className,
    expenseAmount: yuan(amount),
  }))
}
