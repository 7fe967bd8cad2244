/*
 * Declares the member binding page, its component imported on demand.
 */
import { definePages } from '@/platform'

export default definePages('pages/Buyer/bindingMember', {
  bindingMember: { load: () => import('./BindingPage.vue'), style: { navigationBarTitleText: '绑定会员' } },
})
