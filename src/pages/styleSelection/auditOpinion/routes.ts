import { definePages } from '@/platform'

export default definePages('pages/Buyer/auditOption', {
  auditOption: {
    load: () => import('./OpinionPage.vue'),
    style: { navigationBarTitleText: ['writeOpinions', '审核意见填写'] },
  },
})
