import { definePages } from '@/platform'

export default definePages('pages/inv/about', {
  dbDiagnose: { load: () => import('./DbDiagnosePage.vue'), style: { navigationBarTitleText: '数据库诊断' } },
})
