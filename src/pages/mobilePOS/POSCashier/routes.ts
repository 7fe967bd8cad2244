/*
 * Registers the till's cashier page with its title, loaded through a dynamic import.
 */
import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/POSCashier', {
  POSCashier: { load: () => import('./CashierPage.vue'), style: { navigationBarTitleText: 'POS收银' } },
})
