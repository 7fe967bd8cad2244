import { definePages } from '@/platform'

export default definePages('pages/Buyer/wholesaleAccount', {
  wholesaleAccount: {
    load: () => import('./AccountsPage.vue'),
    style: { navigationBarTitleText: ['myWholesaleAccounts', '我的批发账户'] },
  },
  CustomerDetail: {
    load: () => import('./CustomerPage.vue'),
    style: { navigationBarTitleText: ['customerDetails', '客户详情'] },
  },
  BindCustomers: {
    load: () => import('./BindPage.vue'),
    style: { navigationBarTitleText: ['linkCustomer', '绑定客户'] },
  },
  BindingRelationship: {
    load: () => import('./BindingsPage.vue'),
    style: { navigationBarTitleText: ['existingLinks', '已有绑定关系'] },
  },
})
