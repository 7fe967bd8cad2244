import { definePages } from '@/platform'

const door = () => import('@/reports/EntryDoor.vue')

export default definePages('pages/Report/shopactualreceipt', {
  shopactualreceipt: { load: () => import('./ReceiptsPage.vue'), moduleCode: 'appshopactualreceipt' },
  'shopactualreceiptDetails/shopactualreceiptDetails': { load: () => import('./ReceiptDetails.vue'), door },
})
