import { definePages } from '@/platform'

export default definePages('pages/index', {
  'help/help': {
    load: () => import('./help/HelpPage.vue'),
    public: true,
    style: { navigationBarTitleText: '帮助中心' },
  },
  'helpDetail/helpDetail': {
    load: () => import('./helpDetail/HelpDetailPage.vue'),
    style: { navigationBarTitleText: ['helpArticle', '帮助详情'] },
  },
})
