import { definePages } from '@/platform'

export default definePages('pages/Buyer/scanSetting', {
  scanSetting: { load: () => import('./ScanSetting.vue') },
  'selectWarehouse/selectWarehouse': { load: () => import('./SelectWarehouse.vue') },
})
