import { definePages } from '@/platform'

export default definePages(
  'pages/guider/gradeCenter',
  {
    gradeCenter: { load: () => import('./GradesPage.vue') },
    classRules: { load: () => import('./RulesPage.vue') },
    upgradeChallenge: { load: () => import('./ChallengesPage.vue') },
    myTeam: { load: () => import('./TeamPage.vue') },
    teamBenefits: { load: () => import('./TeamIncomePage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
