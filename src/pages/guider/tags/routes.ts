import { definePages } from '@/platform'

export default definePages(
  'pages/guider/tags',
  { tags: { load: () => import('./TagsPage.vue') } },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
