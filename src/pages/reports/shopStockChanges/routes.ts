import { definePages } from '@/platform'

const load = () => import('./ChangesPage.vue')

export default definePages('pages/Report/changesInStoreInventory', {
  changesInStoreInventory: { load, moduleCode: 'changesInStoreInventory' },
  'base/landscapescreen': { load, props: { isTurned: true } },
  changesInStoreInventoryShop: { load: () => import('./GoodsChanges.vue') },
})
