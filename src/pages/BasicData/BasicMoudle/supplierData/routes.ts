/*
 * Registers the supplier page, which is loaded by dynamic import.
 */
import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/supplierData', {
  supplierDataDetail: { load: () => import('./SupplierPage.vue'), style: { navigationBarTitleText: '供应商' } },
})
