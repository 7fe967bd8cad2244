import { companyName } from '../world/organisations'
import type { Branch } from '../world/branches'
import { unconfirmedDeliveries } from '../finance/receipts'
import { customers } from '../world/customers'
import type { World } from '../world'

/** The organisations with which every customer has an account. */
const suppliers = [3, 31]

/** What a customer still has to confirm with each organisation that delivers, and the older debts, in 万元. */
export const pendingOfCustomer = (world: World, customerId: number) => {
  const deliveries = unconfirmedDeliveries(world, customerId)
  const contactName = customers(world).find(({ id }) => id === customerId)?.contactName ?? ''
  return [...new Set([...suppliers, ...deliveries.map(({ ouId }) => ouId)])].map((ouId, index) => ({
    customerId,
    contactName,
    ouId,
    ouName: companyName(ouId),
    notConfirmCount: index ? 0 : 1,
    billCount: deliveries.filter((one) => one.ouId === ouId).length,
    remainnatamount: index < suppliers.length ? (customerId % 7) + index * 1.5 : 0,
  }))
}

/** What all customers who run some of these shops still have to confirm. */
export const pendingOfShops = (world: World, shops: Branch[]) =>
  [...new Set(shops.map(({ customerId }) => customerId).filter(Boolean))].flatMap((customerId) =>
    pendingOfCustomer(world, customerId),
  )

export function pendingTotals(world: World, shops: Branch[]) {
  const rows = pendingOfShops(world, shops)
  const sum = (field: 'notConfirmCount' | 'billCount' | 'remainnatamount') =>
    rows.reduce((all, row) => all + row[field], 0)
  return { account: sum('notConfirmCount'), confirm: sum('billCount'), temporary: sum('remainnatamount') }
}
