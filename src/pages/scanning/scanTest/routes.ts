import { definePages } from '@/platform'

export default definePages('pages/scanTest', {
  scanTest: { load: () => import('./ScanTest.vue') },
})
