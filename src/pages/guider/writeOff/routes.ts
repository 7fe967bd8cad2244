import { definePages } from '@/platform'

const typeFrame = () => import('@/writeOff/TypeFrame.vue')
const detailsFrame = () => import('@/writeOff/DetailsFrame.vue')
const recordsFrame = () => import('@/writeOff/RecordsFrame.vue')
const codes = () => import('./codes')
const coupons = () => import('./coupons')

export default definePages(
  'pages/guider',
  {
    'activeScanning/activeScanning': { load: () => import('./CodesPage.vue') },
    'ManualWriteOff/ManualWriteOff': { load: typeFrame, loadProps: async () => (await codes()).typed },
    'WriteOffDetails/WriteOffDetails': { load: detailsFrame, loadProps: async () => (await codes()).details },
    'WriteOffRecord/WriteOffRecord': { load: recordsFrame, loadProps: async () => (await codes()).recordList },
    'promotionalCodeVerification/promotionalCodeVerification': { load: () => import('./CouponsPage.vue') },
    'promotionalCodeVerification/manualWriteOff': { load: typeFrame, loadProps: async () => (await coupons()).typed },
    'promotionalCodeVerification/couponDetail': {
      load: detailsFrame,
      loadProps: async () => (await coupons()).details,
    },
    'promotionalCodeVerification/writeoffCoupon': { load: () => import('./MemberCouponsPage.vue') },
    'promotionalCodeVerification/verificationRecord': {
      load: recordsFrame,
      loadProps: async () => (await coupons()).recordList,
    },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
