import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'myprofile/myprofile': { load: () => import('./ProfilePage.vue') },
    'guiderQrCode/guiderQrCode': { load: () => import('./QrCodePage.vue') },
    'recruitTo/recruitToShare': { load: () => import('./QrCodePage.vue'), props: { isInvitation: true } },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
