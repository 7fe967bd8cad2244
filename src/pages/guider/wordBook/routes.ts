import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'wordBook/wordBook': { load: () => import('./WordBookPage.vue') },
    'editWords/editWords': { load: () => import('./EditWordsPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
