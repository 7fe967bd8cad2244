import { definePages } from '@/platform'

export default definePages('pages/BI/screen', { screen: { load: () => import('./PeriodPage.vue') } })
