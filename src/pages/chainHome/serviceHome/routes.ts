import { definePages } from '@/platform'

export default definePages('pages/kivoHome/pages/serviceHome', {
  index: {
    load: () => import('./SquarePage.vue'),
    tab: { index: 1, text: '服务广场', languageKey: 'serviceSquare', icon: 'apps' },
  },
})
