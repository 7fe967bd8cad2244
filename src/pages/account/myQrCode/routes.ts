import { definePages } from '@/platform'

export default definePages('pages/Buyer/qrUserInfo', {
  qrUserInfo: {
    load: () => import('./CardPage.vue'),
    style: { navigationBarTitleText: ['guideCard', '导购二维码名片'] },
  },
})
