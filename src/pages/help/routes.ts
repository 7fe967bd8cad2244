import { definePages } from '@/platform'

export default definePages('pages/index', {
  'help/help': {
    load: () => import('./HelpPage.vue'),
    public: true,
    style: { navigationBarTitleText: '帮助中心' },
  },
  'helpDetail/helpDetail': {
    load: () => import('./HelpDetailPage.vue'),
    style: { navigationBarTitleText: ['helpArticle', '帮助详情'] },
  },
})
