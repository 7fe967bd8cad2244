import { definePages } from '@/platform'

export default definePages('pages/kivoHome/pages', {
  jituanyewCaiFuData: { load: () => import('./PendingPage.vue') },
})
