import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/POSCashier/SdPosShiftHandover', {
  SdPosShiftHandover: {
    load: () => import('./HandoverPage.vue'),
    style: { navigationBarTitleText: ['shiftHandover', '店铺交班单'] },
  },
  SdPosShiftHandoverList: { load: () => import('./HandoversPage.vue'), style: { navigationBarTitleText: '交班记录' } },
})
