import { kept, type UserContact, type UserInfo } from './kept'

/**
 * The organisation, shop or customer for whom the user works, and so whose records are shown. Call it when a page begins:
 * pages start again when the shop changes.
 */
export function useScope() {
  const platformType = Number(kept.platformType.get())
  const shop = kept.CurrentShop.get()
  const isStore = platformType === 2
  const isCustomer = platformType === 5
  const { userType, contactId = 0, contact_name = '' } = kept.USER_INFO.get() ?? {}
  const ownCustomer = () => {
    if (isCustomer) return kept.ContactDetail.get()?.id ?? 0
    return isStore && shop?.shopWorkPropertyid === 1 ? (shop.customerSupplierId ?? 0) : 0
  }
  const customerId = ownCustomer()
  const customer = customerId ? ` customer ${customerId}` : ''
  return {
    platformType,
    /** A store user has one current shop, a customer's user one customer. */
    isStore,
    isCustomer,
    userId: Number(kept.userId.get()),
    ouId: Number(kept.ouId.get()),
    ouName: kept.ouName.get() ?? '',
    shop: isStore ? shop : undefined,
    /** Names the shop or customer in what the device keeps; the office has none. A warehouse may have the number of a shop. */
    place: isStore && shop ? ` ${shop.type ? 'warehouse' : 'shop'} ${shop.id}` : customer,
    /** A supplier's user sees only the goods of this supplier. */
    supplier: userType === 3 ? { id: contactId, name: contact_name } : undefined,
    /** The user's shop or customer, as fields of a list query. */
    fields: {
      TerminalType: platformType,
      CustomersupplierId: customerId,
      ...(isStore && { Property: shop?.shopWorkPropertyid }),
    },
  }
}

export type Scope = ReturnType<typeof useScope>

/** The customers for whom a user may work: only customers' users and employees have some. */
export const customersOf = (user: UserInfo | undefined): UserContact[] =>
  [2, 5].includes(user?.userType ?? 0) ? (user?.userContacts ?? []) : []
