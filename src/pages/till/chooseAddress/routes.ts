import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/selectAddress', {
  selectAddress: { load: () => import('./SelectAddressPage.vue'), style: { navigationBarTitleText: '选择地址' } },
})
