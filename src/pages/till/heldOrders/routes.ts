import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/takeOrder', {
  takeOrder: { load: () => import('./HeldOrdersPage.vue'), style: { navigationBarTitleText: '取单' } },
})
