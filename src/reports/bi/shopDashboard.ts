import { ref } from 'vue'
import { pages, stored } from '@/platform'

/** 1 shows one shop on the home page of BI, 0 the whole company. */
export const onceType = stored<0 | 1>('onceType', { in: 'session', until: 'signOut' })
/** The shop; without an id the user is asked to choose one. */
export const onceCurrentShop = stored<{ shopId?: number; shopName?: string }>('onceCurrentShop', {
  in: 'session',
  until: 'signOut',
})

/** Counts the requests, so that the home page of BI, which stays open, notices another shop. */
export const dashboardOpenings = ref(0)

/** Shows one shop on the home page of BI. */
export function openShopDashboard(shop: { shopId: number; shopName: string }) {
  onceType.set(1)
  onceCurrentShop.set(shop)
  dashboardOpenings.value++
  return pages.root.switchTab('/pages/BI/index/index')
}
