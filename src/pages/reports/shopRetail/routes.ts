import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/StoreRetail', {
  StoreRetailModify: { load: () => import('./ShopMonth.vue') },
  StoreRetailList: { load: () => import('./MonthOfShops.vue'), moduleCode: 'StoreRetail' },
})
