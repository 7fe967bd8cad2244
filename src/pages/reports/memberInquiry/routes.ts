import { definePages } from '@/platform'

export default definePages('pages/Report', {
  'memberInquiry/memberInquiry': { load: () => import('./MembersPage.vue'), moduleCode: 'memberInquiry' },
  'pointsRedemptionRecord/index': { load: () => import('./RedemptionsPage.vue'), moduleCode: 'PointsRedemptionRecord' },
})
