import { definePages } from '@/platform'

const guard = () => import('@/reports/question/EntryGuard.vue')

export default definePages('pages/Report/shopactualreceipt', {
  shopactualreceipt: { load: () => import('./ReceiptsPage.vue'), moduleCode: 'appshopactualreceipt' },
  'shopactualreceiptDetails/shopactualreceiptDetails': { load: () => import('./ReceiptDetails.vue'), guard },
})
