import { definePages } from '@/platform'

export default definePages(
  'pages/guider/tags',
  { tags: { load: () => import('./TagsPage.vue') } },
  { door: () => import('@/guider/GuiderDoor.vue') },
)
