import { definePages } from '@/platform'

export default definePages('pages/Buyer/lastAudit', {
  lastAudit: {
    load: () => import('./LastAuditPage.vue'),
    style: { navigationBarTitleText: ['lastAudit', '选款终审'] },
  },
})
