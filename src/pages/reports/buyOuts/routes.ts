import { definePages } from '@/platform'

export default definePages('pages/Report', {
  'buyoutBalance/index': { load: () => import('./BalancePage.vue'), moduleCode: 'buyoutBalance' },
  'buyoutOrderTracking/buyoutOrderTracking': {
    load: () => import('./OrdersPage.vue'),
    moduleCode: 'buyoutOrderTracking',
  },
  'buyoutOrderTracking/estimatedPaymentDate': { load: () => import('./PaymentDates.vue') },
})
