import { definePages } from '@/platform'

export default definePages('pages/Buyer/publishAudit', {
  publishAudit: {
    load: () => import('./PublishAuditPage.vue'),
    style: { navigationBarTitleText: ['publishAudit', '发布审核'] },
  },
})
