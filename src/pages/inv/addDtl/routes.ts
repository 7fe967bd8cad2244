import { definePages } from '@/platform'

export default definePages('pages/inv/addDtl', {
  addDtl: { load: () => import('./AddDtlPage.vue'), style: { navigationBarTitleText: '选择商品' } },
})
