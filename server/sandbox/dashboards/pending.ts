import { companyName } from '../book/byTime'
import { groupsOf, type Branch } from '../book/shops'
import { toConfirm } from '../finance/receipts'
import { customers } from '../world/customers'
import type { World } from '../world'

/** What each customer still has to confirm with the organisations of his shops, and what he owes for a while, in 万元. */
export const pendingWith = (world: World, shops: Branch[]) =>
  groupsOf(shops.filter(({ customerId }) => customerId), ({ customerId, ouId }) => `${customerId}/${ouId}`).map(([, own]) => {
    const { customerId, ouId } = own[0]
    const contactName = customers(world).find(({ id }) => id === customerId)?.contactName ?? ''
    return { customerId, contactName, ouId, ouName: companyName(ouId), notConfirmCount: 1, billCount: toConfirm(world, customerId).filter((one) => one.ouId === ouId).length, remainnatamount: own.length * 1.5 }
  })

export function pendingOf(world: World, shops: Branch[]) {
  const rows = pendingWith(world, shops)
  const sum = (field: 'notConfirmCount' | 'billCount' | 'remainnatamount') => rows.reduce((all, row) => all + row[field], 0)
  return { account: sum('notConfirmCount'), confirm: sum('billCount'), temporary: sum('remainnatamount') }
}
