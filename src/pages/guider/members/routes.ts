import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'memberDetails/memberDetails': { load: () => import('./MemberDetailsPage.vue') },
    'memberList/memberList': { load: () => import('./TaggedMembersPage.vue') },
    'memberLevel/memberLevel': { load: () => import('./GradesPage.vue') },
    'birthday/birthday': { load: () => import('./BirthdaysPage.vue') },
    'birthWarn/birthWarn': { load: () => import('./BirthdayWishesPage.vue') },
    'integralWater/integralWater': { load: () => import('./PointsPage.vue') },
    'browseFootprint/browseFootprint': { load: () => import('./FootprintsPage.vue') },
    'wechatFriends/wechatFriends': { load: () => import('./FriendsPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
