/*
 * Registers four pages under one path prefix: a list, an editor, a check and a details page. Each
 * component is imported only when its load function runs. Only the list carries a moduleCode; the
 * other three are registered without one.
 */
import { definePages } from '@/platform'

export default definePages('pages/inv/allChannelsInvoiceReview', {
  allChannelsInvoiceReviewList: {
    load: () => import('./list/NoteList.vue'),
    style: { navigationBarTitleText: ['allChannelsInvoiceReviewForShopTools', '发货单'] },
    moduleCode: 'allChannelsInvoiceReviewForShopTools',
  },
  allChannelsInvoiceReviewModify: {
    load: () => import('./note/NotePage.vue'),
    style: { navigationBarTitleText: ['allChannelsInvoiceReviewForShopTools', '发货单'] },
  },
  allChannelsInvoiceReviewCheck: {
    load: () => import('./check/CheckPage.vue'),
    style: { navigationBarTitleText: ['checkParcel', '复核'] },
  },
  allChannelsInvoiceReviewMore: {
    load: () => import('./details/DetailsPage.vue'),
    style: { navigationBarTitleText: ['moreInformation', '更多信息'] },
  },
})
