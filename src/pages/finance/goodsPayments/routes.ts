import { definePages } from '@/platform'

const titled = (...navigationBarTitleText: [key: string, text: string]) => ({ navigationBarTitleText })
export default definePages('pages/financial/scGoodsPayment', {
  index: {
    load: () => import('./PaymentList.vue'),
    moduleCode: 'dailypaymentStatement',
    style: titled('dailyPayments', '货款日结单'),
  },
  detail: { load: () => import('./PaymentPage.vue'), style: titled('dailyPaymentDetails', '货款日结单明细') },
  Posdetail: { load: () => import('./SoldBillPage.vue'), style: titled('dailyTakings', 'POS单日结') },
  ScGoodsPaymentSettlementOrder: {
    load: () => import('./AdjustmentsPage.vue'),
    style: titled('adjustmentDetails', '调整结余明细'),
  },
})
