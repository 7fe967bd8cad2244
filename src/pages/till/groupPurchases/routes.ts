import { definePages } from '@/platform'

/** The same applications at the till, where they are sold, and among the office's inquiries. */
export default [
  ...definePages('pages/mobilePOS/POSCashier/groupPurchase', {
    groupPurchaseList: {
      load: () => import('./ApplicationList.vue'),
      props: { kind: 'till' },
      style: { navigationBarTitleText: ['groupPurchaseList', '团购单列表'] },
    },
    'groupPurchaseDetailRouter/groupPurchaseDetailRouter': {
      load: () => import('./ApplicationPage.vue'),
      props: { isAtTill: true },
    },
    chooseGoods: { load: () => import('./ChooserPage.vue') },
    chooseDetails: { load: () => import('./DetailsPage.vue') },
    commodityDetail: { load: () => import('./LinePage.vue') },
  }),
  ...definePages('pages/Report/grouppurchase', {
    index: {
      load: () => import('./ApplicationList.vue'),
      props: { kind: 'office' },
      style: { navigationBarTitleText: ['groupPurchaseRequests', '团购申请单列表'] },
      moduleCode: 'grouppurchaseReport',
    },
    detail: { load: () => import('./ApplicationPage.vue') },
  }),
]
