import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/onDutyInquiry', {
  onDutyInquiry: { load: () => import('./OrderInquiryPage.vue'), style: { navigationBarTitleText: '订单查询' } },
  'onDutyInquiryDetailsRouter/onDutyInquiryDetailsRouter': {
    load: () => import('./OrderDetailsPage.vue'),
    style: { navigationBarTitleText: '订单详情' },
  },
})
