import { definePages } from '@/platform'

const typed = () => import('@/writeOff/TypeFrame.vue')
const details = () => import('@/writeOff/DetailsFrame.vue')
const records = () => import('@/writeOff/RecordsFrame.vue')
const codes = () => import('./codes')
const coupons = () => import('./coupons')

export default definePages(
  'pages/guider',
  {
    'activeScanning/activeScanning': { load: () => import('./CodesPage.vue') },
    'ManualWriteOff/ManualWriteOff': { load: typed, given: async () => (await codes()).typed },
    'WriteOffDetails/WriteOffDetails': { load: details, given: async () => (await codes()).details },
    'WriteOffRecord/WriteOffRecord': { load: records, given: async () => (await codes()).recordList },
    'promotionalCodeVerification/promotionalCodeVerification': { load: () => import('./CouponsPage.vue') },
    'promotionalCodeVerification/manualWriteOff': { load: typed, given: async () => (await coupons()).typed },
    'promotionalCodeVerification/couponDetail': { load: details, given: async () => (await coupons()).details },
    'promotionalCodeVerification/writeoffCoupon': { load: () => import('./MemberCouponsPage.vue') },
    'promotionalCodeVerification/verificationRecord': {
      load: records,
      given: async () => (await coupons()).recordList,
    },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
