import { definePages } from '@/platform'

const load = () => import('./TargetsPage.vue')

export default definePages('pages/BIreport/POSBi/Performancetargets', {
  PerformancetargetsList: { load, moduleCode: 'Performancetargets' },
  'base/landscapescreen': { load, props: { isTurned: true } },
})
