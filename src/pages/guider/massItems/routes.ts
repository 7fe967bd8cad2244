import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'distributionGoods/distributionGoods': { load: () => import('./MallPickerPage.vue'), props: { kind: 'goods' } },
    'myactivity/myactivity': { load: () => import('./MallPickerPage.vue'), props: { kind: 'activities' } },
    'shopList/shopList': { load: () => import('./ShopListPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
