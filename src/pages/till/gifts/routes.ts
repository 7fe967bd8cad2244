import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/giftModify', {
  giftModify: { load: () => import('./GiftPage.vue'), style: { popGesture: 'none' } },
})
