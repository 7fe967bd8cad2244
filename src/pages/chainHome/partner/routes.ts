import { definePages } from '@/platform'

export default definePages('pages/webviewContainerWdz', {
  webviewContainerWdz: { load: () => import('./PartnerPage.vue') },
})
