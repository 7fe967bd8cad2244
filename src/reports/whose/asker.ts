import type { Text } from '@/api'
import { chooseFirst } from '@/lists'
import { kept, useScope } from '@/store'

/** The `userType` of somebody who is a customer wherever they work in the app. Employees who are customers too have another one. */
const customerType = 2

/** The user who asks for a report: the office, somebody for their shop, or a customer for their shops. */
export function asker() {
  const { isStore, isCustomer, shop } = useScope()
  const { userType = 0, contactId = 0, contact_name } = kept.USER_INFO.get() ?? {}
  const asksAsCustomer = !isStore && (isCustomer || userType === customerType)
  return {
    isStore,
    shop,
    isCustomer: asksAsCustomer,
    /** The shop or customer to whose figures all answers are restricted; the office has no name here. */
    ownName: isStore ? shop?.name : asksAsCustomer ? kept.ContactDetail.get()?.contactName || contact_name : undefined,
    /** The customer that was chosen on the launcher, or else the user's own. */
    customerId: kept.ContactDetail.get()?.id || contactId,
  }
}

/** What the user has to choose on the launcher first, because without it the figures would be about everybody. */
export function placeMissing(): Text | undefined {
  const { isStore, shop, isCustomer, customerId } = asker()
  if (isStore && !shop) return chooseFirst.shop
  if (isCustomer && !customerId) return chooseFirst.customer
}
