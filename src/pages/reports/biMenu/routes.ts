import { definePages } from '@/platform'

export default definePages('pages/BIreport', {
  iconList: { load: () => import('./MenuPage.vue') },
  index: { load: () => import('./IndexPage.vue') },
})
