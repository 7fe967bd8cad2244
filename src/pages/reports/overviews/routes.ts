import { definePages } from '@/platform'

export default definePages('pages/BI', {
  'seGrossSales/seGrossSales': { load: () => import('./SalesPage.vue') },
  'comprehensiveAnalysis/comprehensiveAnalysis': { load: () => import('./CompanyPage.vue') },
  'memberOverview/memberOverview': { load: () => import('./MembersPage.vue') },
})
