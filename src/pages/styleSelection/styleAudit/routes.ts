import { definePages } from '@/platform'

export default definePages('pages/Buyer/auditDetail', {
  auditDetail: { load: () => import('./AuditPage.vue'), style: { navigationBarTitleText: ['styleAudit', '款式审核'] } },
})
