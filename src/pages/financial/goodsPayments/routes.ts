import { definePages } from '@/platform'

const titled = (navigationBarTitleText: string) => ({ navigationBarTitleText })
export default definePages('pages/financial/scGoodsPayment', {
  index: { load: () => import('./PaymentList.vue'), moduleCode: 'dailypaymentStatement', style: titled('货款日结单') },
  detail: { load: () => import('./PaymentPage.vue'), style: titled('货款日结单明细') },
  Posdetail: { load: () => import('./PosPage.vue'), style: titled('POS单日结') },
  ScGoodsPaymentSettlementOrder: { load: () => import('./AdjustmentsPage.vue'), style: titled('调整结余明细') },
})
