import { storage } from '@/platform'

/** Who the user works for, and so whose bills he sees. Read when a page begins: a change of shop begins anew. */
export function useScope() {
  const platformType = Number(storage.get('platformType'))
  const shop = storage.get('CurrentShop')
  const isStore = platformType === 2
  const isCustomer = platformType === 5
  const { userType, contactId = 0, contact_name = '' } = storage.get('USER_INFO') ?? {}
  const ownCustomer = () => {
    if (isCustomer) return storage.get('ContactDetail')?.id ?? 0
    return isStore && shop?.shopWorkPropertyid === 1 ? (shop.customerSupplierId ?? 0) : 0
  }
  return {
    platformType,
    /** A store user has one current shop, a customer user one customer. */
    isStore,
    isCustomer,
    userId: Number(storage.get('userId')),
    ouId: Number(storage.get('ouId')),
    ouName: storage.get('ouName') ?? '',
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
