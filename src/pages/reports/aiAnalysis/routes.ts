import { definePages } from '@/platform'

export default definePages('pages/AIAnalysis', { AIAnalysis: { load: () => import('./AiPage.vue') } })
