import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/printBarcode', {
  printBarcodeList: { load: () => import('./LabelPage.vue'), style: { navigationBarTitleText: '标签打印' } },
  log: { load: () => import('./LogPage.vue'), style: { navigationBarTitleText: '打印记录' } },
})
