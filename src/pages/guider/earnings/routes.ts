import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'myEarnings/myEarnings': { load: () => import('./EarningsPage.vue') },
    'myEarnings/myEarnimgsTop': { load: () => import('./TopPage.vue') },
    'myEarnings/myEarnimgslog': { load: () => import('./FlowPage.vue') },
    'incomeStatistics/incomeStatistics': { load: () => import('./IncomePage.vue') },
    'commissionDetails/commissionDetails': { load: () => import('./RecordsPage.vue') },
    'withdrawalApplication/withdrawalApplication': { load: () => import('./WithdrawPage.vue') },
    'withdrawalRecord/withdrawalRecord': { load: () => import('./WithdrawalsPage.vue') },
    'mypoints/mypoints': { load: () => import('./PointsPage.vue') },
    'myGeneral/myGeneral': { load: () => import('./MonthPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
