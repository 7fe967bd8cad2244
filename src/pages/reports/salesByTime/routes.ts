import { definePages } from '@/platform'

const load = () => import('./SalesByTime.vue')

export default definePages('pages/Report', {
  'storeDailySales/storeDailySales': { load, props: { by: 'day' }, moduleCode: 'singleStoreDaySales' },
  'storeMonthlySales/storeMonthlySales': { load, props: { by: 'month' }, moduleCode: 'singleStoreMonthlySales' },
})
