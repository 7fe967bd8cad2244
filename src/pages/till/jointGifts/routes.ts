import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/jointGift', {
  jointGift: { load: () => import('./JointGiftPage.vue'), style: { navigationBarTitleText: '联赠活动' } },
})
