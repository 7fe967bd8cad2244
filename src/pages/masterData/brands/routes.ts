import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsBrand', {
  goodsBrand: { load: () => import('./BrandPage.vue'), style: { navigationBarTitleText: ['brandTitle', '品牌'] } },
})
