import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/fullScreenImg', {
  fullScreenImg: { load: () => import('./FullScreenPage.vue') },
})
