import { definePages } from '@/platform'

export default definePages('pages/Buyer/languageEdit', {
  languageEdit: { load: () => import('./LanguagePage.vue'), style: { navigationBarTitleText: '多语言' } },
})
