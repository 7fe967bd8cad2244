import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/uniqueCodeList', {
  uniqueCodeList: { load: () => import('./UniqueCodesPage.vue') },
})
