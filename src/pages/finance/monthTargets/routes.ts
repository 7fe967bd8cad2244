import { definePages } from '@/platform'

export default definePages('pages/financial/monthlyPerformanceTarget', {
  monthlyPerformanceTarget: {
    load: () => import('./TargetList.vue'),
    moduleCode: 'monthlyShopPerformanceTarget',
    style: { navigationBarTitleText: ['monthlyTargets', '月度业绩目标'] },
  },
  monthlyShopPerformanceTargetDetail: {
    load: () => import('./TargetPage.vue'),
    style: { navigationBarTitleText: ['monthlyTargets', '月度业绩目标'] },
  },
})
