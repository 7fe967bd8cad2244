import { definePages, type PageBill } from '@/platform'

const name: PageBill['name'] = ['allChannelsInvoiceReviewForShopTools', '发货单']

export default definePages('pages/inv/allChannelsInvoiceReview', {
  allChannelsInvoiceReviewList: {
    load: () => import('./list/NoteList.vue'),
    style: { navigationBarTitleText: name },
    moduleCode: 'allChannelsInvoiceReviewForShopTools',
    bill: {
      name,
      aliases: ['网络订单'],
      detail: 'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify',
      detailTakesOu: true,
      toDo: { part: 'allChannels', place: 1 },
    },
  },
  allChannelsInvoiceReviewModify: {
    load: () => import('./note/NotePage.vue'),
    style: { navigationBarTitleText: name },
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
