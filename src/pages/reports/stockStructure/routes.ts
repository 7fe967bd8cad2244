import { definePages } from '@/platform'

export default definePages('pages/BI', {
  'seInventory/seInventory': { load: () => import('./AgePage.vue') },
  'invStrucAnalysis/invStrucAnalysis': { load: () => import('./StructurePage.vue') },
})
