import { definePages } from '@/platform'

export default definePages('pages/Report/shopactualreceipt', {
  shopactualreceipt: { load: () => import('./ReceiptsPage.vue'), moduleCode: 'appshopactualreceipt' },
  'shopactualreceiptDetails/shopactualreceiptDetails': { load: () => import('./ReceiptDetails.vue') },
})
