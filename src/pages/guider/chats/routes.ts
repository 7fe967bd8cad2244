import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'message/message': { load: () => import('./MessagesPage.vue') },
    'masChat/masChat': { load: () => import('./MassChatPage.vue') },
    'chatRoom/chatRoom': { load: () => import('./ChatRoomPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
