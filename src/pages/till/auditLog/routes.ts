import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/auditLog', {
  auditLog: { load: () => import('./AuditLogPage.vue'), style: { navigationBarTitleText: '审核日志' } },
})
