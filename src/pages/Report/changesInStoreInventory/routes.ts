/*
 * Declares the list of stock changes, which has a module code, and the page of one shop's goods.
 */
import { definePages } from '@/platform'

export default definePages('pages/Report/changesInStoreInventory', {
  changesInStoreInventory: { load: () => import('./ChangesPage.vue'), moduleCode: 'changesInStoreInventory' },
  changesInStoreInventoryShop: { load: () => import('./GoodsChanges.vue') },
})
