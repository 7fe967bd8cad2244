import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/supplierData', {
  supplierDataList: {
    load: () => import('./SupplierList.vue'),
    style: { navigationBarTitleText: ['supplierTitle', '供应商'] },
  },
  supplierDataDetail: {
    load: () => import('./SupplierPage.vue'),
    style: { navigationBarTitleText: ['supplierTitle', '供应商'] },
  },
})
