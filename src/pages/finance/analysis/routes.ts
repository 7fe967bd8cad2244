import { definePages } from '@/platform'

const load = () => import('./AnalysisPage.vue')
export default definePages('pages/financial', {
  'commissionanalysis/commissionanalysis': {
    load,
    loadProps: async () => ({ analysis: (await import('./analyses')).commission }),
    moduleCode: 'commissionanalysis',
    style: { navigationBarTitleText: '佣金分析' },
  },
  'incentiveAnalysis/incentiveAnalysis': {
    load,
    loadProps: async () => ({ analysis: (await import('./analyses')).incentive }),
    moduleCode: 'incentiveAnalysis',
    style: { navigationBarTitleText: '激励分析' },
  },
})
