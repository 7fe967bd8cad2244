import { definePages } from '@/platform'

export default [
  ...definePages('pages/mobilePOS/selectAddress', {
    selectAddress: { load: () => import('./SelectAddressPage.vue'), style: { navigationBarTitleText: '选择地址' } },
  }),
  ...definePages(
    'pages/mobilePOS/newAddress',
    { newAddress: { load: () => import('./AddressPage.vue'), style: { navigationBarTitleText: '新增地址' } } },
    { guard: () => import('@/pos/counter/WhenOpen.vue') },
  ),
]
