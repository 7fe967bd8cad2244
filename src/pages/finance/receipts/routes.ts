import { definePages } from '@/platform'

const summary = () => import('./SummaryPage.vue')
const list = () => import('./DeliveriesPage.vue')
const lines = () => import('./LinesPage.vue')
const [customer, business] = [{ variant: 'customer' }, { variant: 'business' }]
const titled = (...navigationBarTitleText: [key: string, text: string]) => ({ navigationBarTitleText })

export default definePages('pages/financial/receiptConfirmation', {
  receiptConfirmation: {
    load: summary,
    props: customer,
    moduleCode: 'receiptConfirmMobile',
    style: titled('receiptConfirmation', '收货确认'),
  },
  detail: { load: list, props: customer, style: titled('details', '详情') },
  confirmDetails: { load: lines, props: customer, style: titled('confirmedGoods', '确认详情') },
  salesReceiptConfirmation: {
    load: summary,
    props: business,
    moduleCode: 'confirmGoodsBusiness',
    style: titled('receiptConfirmation', '收货确认'),
  },
  salesDetail: { load: list, props: business, style: titled('details', '详情') },
  salesConfirmDetails: { load: lines, props: business, style: titled('confirmedGoods', '确认详情') },
})
