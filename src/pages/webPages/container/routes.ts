import { definePages } from '@/platform'

export default definePages('pages/webviewContainer', {
  webviewContainer: { load: () => import('./WebviewContainerPage.vue') },
})
