import { definePages } from '@/platform'

export default definePages('pages/kivoHome/pages', {
  jituanyewDiGuanDiXin: { load: () => import('./LowYieldPage.vue') },
})
