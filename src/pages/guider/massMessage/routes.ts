import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'newMassDistribution/newMassDistribution': { load: () => import('./NewMessagePage.vue') },
    'newMassDistribution/newChooseCu': { load: () => import('./ChooseCustomersPage.vue') },
    'groupSending/groupSending': { load: () => import('./ChooseFromGroupPage.vue') },
    'editWebPage/editWebPage': { load: () => import('./WebPageEditor.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
