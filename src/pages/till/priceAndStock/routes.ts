import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/priceInventoryInquiry', {
  priceInventoryInquiry: {
    load: () => import('./InquiryPage.vue'),
    style: { navigationBarTitleText: '价格库存查询' },
    moduleCode: 'priceInventoryInquiryForShopTools',
  },
})
