import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/POSPrintingConfiguration', {
  'printSetting/printSetting': {
    load: () => import('./TillPrintPage.vue'),
    style: { navigationBarTitleText: '打印设置' },
  },
  'POSPrintingList/POSPrintingList': {
    load: () => import('./CounterPrintList.vue'),
    style: { navigationBarTitleText: '打印设置' },
  },
  'POSPrintingDetails/POSPrintingDetails': {
    load: () => import('./CounterPrintPage.vue'),
    style: { navigationBarTitleText: '打印设置' },
  },
})
