import { definePages } from '@/platform'

export default definePages(
  'pages/guider/wechatMoments',
  {
    wechatMoments: { load: () => import('./MomentsPage.vue') },
    webviwe: { load: () => import('./LinkPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
