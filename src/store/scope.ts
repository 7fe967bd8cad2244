import { kept } from './kept'

/** Who the user works for, and so whose bills he sees. Read when a page begins: a change of shop begins anew. */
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
  return {
    platformType,
    /** A store user has one current shop, a customer user one customer. */
    isStore,
    isCustomer,
    userId: Number(kept.userId.get()),
    ouId: Number(kept.ouId.get()),
    ouName: kept.ouName.get() ?? '',
    shop: isStore ? shop : undefined,
    /** Whose goods a supplier user brings: he sees nobody else's. */
    supplier: userType === 3 ? { id: contactId, name: contact_name } : undefined,
    /** What a list query says about him. */
    fields: {
      TerminalType: platformType,
      CustomersupplierId: ownCustomer(),
      ...(isStore && { Property: shop?.shopWorkPropertyid }),
    },
  }
}

export type Scope = ReturnType<typeof useScope>
