import { definePages } from '@/platform'

export default definePages('pages/inv/RFIDPopup', {
  scanBtnRfid: { load: () => import('./RfidPage.vue') },
})
