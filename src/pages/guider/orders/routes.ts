import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'myorder/myorder': { load: () => import('./OrdersPage.vue') },
    'orderDetails/orderDetails': { load: () => import('./MallOrderPage.vue') },
    'ysOrderDetails/ysOrderDetails': { load: () => import('./MallOrderPage.vue'), props: { isPresale: true } },
    'refundDetail/refundDetail': { load: () => import('./RefundPage.vue') },
    'returnRefundDetail/returnRefundDetail': { load: () => import('./RefundPage.vue'), props: { isReturn: true } },
    'offlineOrderDetail/offlineOrderDetail': { load: () => import('./OfflineBillPage.vue') },
    'lookLogistics/lookLogistics': { load: () => import('./LogisticsPage.vue') },
    'presell/presell': { load: () => import('./PresalesPage.vue') },
    'presellTime/presellTime': { load: () => import('./PresaleDaysPage.vue') },
    'bookingDetails/bookingDetails': { load: () => import('./PresalePage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
