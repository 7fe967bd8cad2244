import { definePages } from '@/platform'

const load = () => import('./StockInquiry.vue')

export default definePages('pages/Report/storeInventoryInquiry', {
  storeInventoryInquiry: { load, props: { first: 'category' }, moduleCode: 'storeInventoryInquiry' },
  product: { load, props: { first: 'product' } },
  barcode: { load, props: { first: 'barcode' } },
  'base/landscapescreen': { load, props: { first: 'barcode', isTurned: true } },
})
