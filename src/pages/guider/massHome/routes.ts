import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'massmes/massmes': { load: () => import('./MassHomePage.vue') },
    'masRecord/masRecord': { load: () => import('./RecipientsPage.vue') },
    'chooseMember/chooseMember': { load: () => import('./ChooseForChatPage.vue'), props: { isMember: true } },
    'chooseFans/chooseFans': { load: () => import('./ChooseForChatPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
