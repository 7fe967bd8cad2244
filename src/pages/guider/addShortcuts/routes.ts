import { definePages } from '@/platform'

export default definePages(
  'pages/guider/addShortcuts',
  { addShortcuts: { load: () => import('./ShortcutsPage.vue') } },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
