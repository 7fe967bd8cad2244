import { definePages } from '@/platform'

export default definePages('pages/kivoHome/pages', {
  jituanyewuDetails: { load: () => import('./DetailsPage.vue') },
})
