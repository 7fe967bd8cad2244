import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/Performancetargets', {
  PerformancetargetsList: { load: () => import('./TargetsPage.vue'), moduleCode: 'Performancetargets' },
})
