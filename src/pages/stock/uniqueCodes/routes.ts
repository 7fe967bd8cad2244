import { definePages } from '@/platform'

export default definePages('pages/inv/onlyCode', {
  onlyCode: { load: () => import('./CodesPage.vue'), moduleCode: 'onlyCode' },
  onlyCodeLog: { load: () => import('./CodeLog.vue') },
  onlyCodeTrack: { load: () => import('./CodeTrack.vue') },
})
