import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/packageProduct', {
  'packageProductDetails/packageProductDetailsRouter/index': { load: () => import('./PackagePage.vue') },
})
