import { definePages } from '@/platform'

export default definePages(
  'pages/guider/addShortcuts',
  { addShortcuts: { load: () => import('./ShortcutsPage.vue') } },
  { door: () => import('@/guider/GuiderDoor.vue') },
)
