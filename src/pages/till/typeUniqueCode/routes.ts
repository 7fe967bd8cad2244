import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/inputUnique', {
  inputUnique: { load: () => import('./InputUniquePage.vue') },
})
