import { definePages } from '@/platform'

export default definePages('pages/inv/allChannelsInvoiceReview', {
  allChannelsInvoiceReviewList: {
    load: () => import('./list/NoteList.vue'),
    style: { navigationBarTitleText: '发货单' },
    moduleCode: 'allChannelsInvoiceReviewForShopTools',
  },
  allChannelsInvoiceReviewModify: {
    load: () => import('./note/NotePage.vue'),
    style: { navigationBarTitleText: '发货单' },
  },
  allChannelsInvoiceReviewCheck: {
    load: () => import('./check/CheckPage.vue'),
    style: { navigationBarTitleText: '复核' },
  },
  allChannelsInvoiceReviewMore: {
    load: () => import('./details/DetailsPage.vue'),
    style: { navigationBarTitleText: '更多信息' },
  },
})
