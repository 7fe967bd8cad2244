import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/BasePages', {
  setTable: { load: () => import('./ColumnsPage.vue') },
})
