import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'customerGrouping/customerGrouping': { load: () => import('./GroupsPage.vue') },
    'customerGroupDetails/customerGroupDetails': { load: () => import('./GroupMembersPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
