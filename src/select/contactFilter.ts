import type { CurrentShop } from '@/store'
import type { SelectRequest } from './kept'

interface Asking {
  platformType?: number
  contactId: number
  shop?: CurrentShop
  /** Reads the setting KC0022 of the user's organisation; only requested where it matters. */
  kc0022: () => Promise<string | undefined>
}

const customersWorkPropertyIds = [1, 5]
const otherPropertiesFilter = { workPropertyIds: [0, 2, 3, 4, 6, 7], customerSupplierId: 0 }

async function outward(kc0022: Asking['kc0022'], customerSupplierId: number) {
  const value = await kc0022()
  if (value === '0') return { workPropertyIds: customersWorkPropertyIds, customerSupplierId: 0 }
  return value === '1' ? { workPropertyIds: customersWorkPropertyIds, customerSupplierId } : {}
}

/** Customers' users only see what belongs to their customer, store users what their shop's work property allows. */
export async function contactFilter({ contactControl, shopControl }: SelectRequest, asking: Asking) {
  if (asking.platformType === 5 && contactControl) {
    if (contactControl === true) return { workPropertyId: 1, customerSupplierId: asking.contactId }
    return contactControl === 'out' ? outward(asking.kc0022, asking.contactId) : otherPropertiesFilter
  }
  if (asking.platformType === 2 && shopControl === 'byShopWorkProperty') {
    const isCustomersShop = customersWorkPropertyIds.includes(asking.shop?.shopWorkPropertyid ?? 0)
    return isCustomersShop ? outward(asking.kc0022, asking.shop?.customerSupplierId ?? 0) : otherPropertiesFilter
  }
  return {}
}

/** In the master data, customers' users see everything of their customer; incoming goods may come from anybody. */
export async function masterDataFilter(request: SelectRequest, asking: Asking) {
  if (asking.platformType !== 5 || request.contactControl === 'out') return contactFilter(request, asking)
  return request.contactControl === true
    ? { workPropertyIds: customersWorkPropertyIds, customerSupplierId: asking.contactId }
    : {}
}
