import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/commodityDetail', {
  commodityDetail: { load: () => import('./LinePage.vue') },
})
