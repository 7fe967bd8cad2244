import { definePages } from '@/platform'

export default definePages('pages/home', {
  home: {
    load: () => import('./HomePage.vue'),
    tab: { index: 1, text: '首页', languageKey: 'homepage', icon: 'home' },
    style: { navigationBarTitleText: ['homepage', '首页'] },
  },
})
