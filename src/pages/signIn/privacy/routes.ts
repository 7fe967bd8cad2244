import { definePages } from '@/platform'

export default definePages('pages/privacy', {
  privacy: { load: () => import('./PrivacyPage.vue'), public: true },
})
