import { definePages } from '@/platform'

const till = () => import('./till')
const details = () => import('@/writeOff/DetailsFrame.vue')

export default definePages(
  'pages/mobilePOS/ScanCodeVerification',
  {
    'activeScanning/activeScanning': {
      load: () => import('@/writeOff/ScanFrame.vue'),
      loadProps: async () => (await till()).start,
    },
    'manualWriteOff/manualWriteOff': {
      load: () => import('@/writeOff/TypeFrame.vue'),
      loadProps: async () => (await till()).typed,
    },
    'WriteOffDetails/WriteOffDetails': { load: details, loadProps: async () => (await till()).codeDetails },
    'CouponDetails/CouponDetails': { load: details, loadProps: async () => (await till()).couponDetails },
    'WriteOffRecord/WriteOffRecord': {
      load: () => import('@/writeOff/RecordsFrame.vue'),
      loadProps: async () => (await till()).recordList,
    },
  },
  { guard: () => import('@/pos/counter/WhenOpen.vue') },
)
