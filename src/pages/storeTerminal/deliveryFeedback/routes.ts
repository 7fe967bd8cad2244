import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/signForFeedback', {
  signForFeedbackList: {
    load: () => import('./FeedbackList.vue'),
    style: { navigationBarTitleText: ['signForFeedback', '签收反馈单'] },
    moduleCode: 'signForFeedback',
    bill: {
      name: ['signForFeedback', '签收反馈单'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/signForFeedback/signForFeedbackDetail',
    },
  },
  signForFeedbackDetail: { load: () => import('./FeedbackPage.vue') },
})
