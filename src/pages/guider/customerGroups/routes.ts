import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'customerGrouping/customerGrouping': { load: () => import('./GroupsPage.vue') },
    'customerGroupDetails/customerGroupDetails': { load: () => import('./GroupMembersPage.vue') },
  },
  { door: () => import('@/guider/GuiderDoor.vue') },
)
