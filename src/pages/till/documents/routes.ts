import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/documentView', {
  documentView: { load: () => import('./DocumentPage.vue') },
})
