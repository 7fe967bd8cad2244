import { definePages } from '@/platform'

export default definePages('pages/financial/mallFenRun', {
  mallFenRun: {
    load: () => import('./MallPage.vue'),
    style: { navigationBarTitleText: ['mallProfitSharing', '商城分润'] },
  },
  signingStatusPages: { load: () => import('./SigningPage.vue'), style: { navigationBarTitleText: '签约页面' } },
})
