import { definePages } from '@/platform'

export default definePages('pages/Buyer/bindingMember', {
  bindingMember: {
    load: () => import('./BindingPage.vue'),
    style: { navigationBarTitleText: ['bindMember', '绑定会员'] },
  },
})
