import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'taskManage/taskManage': { load: () => import('./TasksPage.vue') },
    'memberReturnVisit/memberReturnVisit': { load: () => import('./TaskMembersPage.vue') },
    'returnVisitRecord/returnVisitRecord': { load: () => import('./VisitsPage.vue') },
    'returnVisitResult/returnVisitResult': { load: () => import('./VisitResultPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
