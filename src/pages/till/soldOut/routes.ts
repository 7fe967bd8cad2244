import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/estimateClarifyPage', {
  estimateClearanceList: { load: () => import('./SoldOutPage.vue'), style: { navigationBarTitleText: '沽清' } },
  'estimatedClearanceItems/estimatedClearanceItemsRouter/indexRouter': {
    load: () => import('./ChooserPage.vue'),
    style: { navigationBarTitleText: '今日沽清商品' },
  },
  'inventoryAdjustmentRecord/inventoryAdjustmentRecordList': {
    load: () => import('./RecordsPage.vue'),
    style: { navigationBarTitleText: '沽清记录' },
  },
  'inventoryAdjustmentRecord/inventoryAdjustmentRecordDetails/inventoryAdjustmentRecordDetailsRouter': {
    load: () => import('./RecordPage.vue'),
    style: { navigationBarTitleText: '沽清详情' },
  },
})
