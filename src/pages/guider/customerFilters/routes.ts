import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'masmember/masmember': { load: () => import('./MemberFilterPage.vue') },
    'fanFilter/fanFilter': { load: () => import('./FanFilterPage.vue') },
    'masFans/masFans': { load: () => import('./FanFilterPage.vue'), props: { byDuration: true } },
    'tagFilter/tagFilter': { load: () => import('./TagFilterPage.vue') },
    'screenResult/screenResult': { load: () => import('./FilterResultPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
