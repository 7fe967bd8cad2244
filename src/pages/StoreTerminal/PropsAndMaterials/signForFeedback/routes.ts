import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/signForFeedback', {
  signForFeedbackList: {
    load: () => import('./FeedbackList.vue'),
    style: { navigationBarTitleText: ['signForFeedback', '签收反馈单'] },
    moduleCode: 'signForFeedback',
  },
  signForFeedbackDetail: { load: () => import('./FeedbackPage.vue') },
})
