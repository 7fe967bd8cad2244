import { definePages } from '@/platform'

export default definePages('pages/GrossMargin', { GrossMargin: { load: () => import('./MarginPage.vue') } })
