import { definePages } from '@/platform'

export default definePages('pages/Report', {
  'shortageIntention/index': { load: () => import('./WishesPage.vue'), moduleCode: 'shortageIntention' },
  'supplyPriceQuery/supplyPriceQuery': { load: () => import('./PricesPage.vue'), moduleCode: 'supplyPriceQuery' },
})
