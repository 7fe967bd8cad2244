import { definePages } from '@/platform'

export default [
  ...definePages('pages/guider', {
    'login/login': {
      load: () => import('./LoginPage.vue'),
      moduleCode: 'guider',
      style: { navigationBarTitleText: ['guideSignIn', '导购登录'] },
    },
    'resetPassword/resetPassword': {
      load: () => import('./ResetPasswordPage.vue'),
      style: { navigationBarTitleText: ['resetPassword', '重置密码'] },
    },
  }),
  ...definePages(
    'pages/guider',
    {
      'customBar/customBar': { load: () => import('./GuiderShell.vue') },
      'index/index': { load: () => import('./HomeTab.vue') },
      'member/member': { load: () => import('./CustomersTab.vue') },
      'ranking/ranking': { load: () => import('./RankingTab.vue') },
      'my/my': { load: () => import('./MyTab.vue') },
      'selectArea/selectArea': { load: () => import('./SelectAreaPage.vue') },
    },
    { guard: () => import('@/guider/guide/GuiderGuard.vue') },
  ),
]
