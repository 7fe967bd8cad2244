import { definePages } from '@/platform'

export default definePages('pages/kivoHome', {
  kivoHome: {
    load: () => import('./HomePage.vue'),
    tab: { index: 0, text: '首页', languageKey: 'homepage', icon: 'home' },
  },
  WebHomeView: { load: () => import('./WebHomePage.vue') },
})
