/*
 * Declares the user's own page, which also takes a place among the tabs.
 */
import { definePages } from '@/platform'

export default definePages('pages/Buyer/person', {
  person: {
    load: () => import('./PersonPage.vue'),
    tab: { index: 6, text: '我的', languageKey: 'my', icon: 'person' },
    style: { navigationBarTitleText: '我的' },
  },
})
