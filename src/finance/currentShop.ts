import { kept, useScope } from '@/store'

/** The shop that was chosen on the launcher, for whoever it is. Pages about a partner's own money know no other. */
export function currentShop() {
  const shop = kept.CurrentShop.get()
  return { ouId: useScope().ouId, shopId: Number(shop?.id) || 0, shopName: shop?.name ?? '' }
}
