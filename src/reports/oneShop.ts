import { ref } from 'vue'
import { pages, stored } from '@/platform'

/** 1 shows one shop on the home of BI, 0 the whole company. */
export const onceType = stored<0 | 1>('onceType', { in: 'session', until: 'signOut' })
/** Which shop; without an id its user is asked. */
export const onceCurrentShop = stored<{ shopId?: number; shopName?: string }>('onceCurrentShop', {
  in: 'session',
  until: 'signOut',
})

/** Counts how often it was asked for: the home of BI is kept, and may show another shop by now. */
export const shopOpenings = ref(0)

/** Shows one shop on the home of BI. */
export function openShopDashboard(shop: { shopId: number; shopName: string }) {
  onceType.set(1)
  onceCurrentShop.set(shop)
  shopOpenings.value++
  return pages.root.switchTab('/pages/BI/index/index')
}
