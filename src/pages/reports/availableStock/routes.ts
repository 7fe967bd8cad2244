import { definePages } from '@/platform'

export default definePages('pages/Report/availableInventoryReport', {
  availableInventoryReport: { load: () => import('./AvailablePage.vue'), moduleCode: 'availableInventoryReport' },
})
