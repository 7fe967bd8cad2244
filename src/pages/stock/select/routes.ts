import { definePages } from '@/platform'

export default definePages('pages/inv/select', { select: { load: () => import('@/select/SelectPage.vue') } })
