import { definePages } from '@/platform'

export default definePages('pages/inv/backWarehouseRecordQuery', {
  backWarehouseRecordQueryList: {
    load: () => import('./RecordList.vue'),
    style: { navigationBarTitleText: ['backWarehouseRecordQueryForShopTools', '后仓记录查询'] },
    moduleCode: 'backWarehouseRecordQueryForShopTools',
  },
  'backWarehouseRecordQueryDetail/backWarehouseRecordQueryDetail': {
    load: () => import('./RecordPage.vue'),
    style: { navigationBarTitleText: ['goodsOutScan', '商品出扫描'] },
  },
})
