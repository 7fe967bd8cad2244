import { definePages } from '@/platform'

const load = () => import('./BatchPage.vue')

export default definePages('pages/mobilePOS/batchCorrelation', {
  singleChoiceBatch: { load, props: { mode: 'single' } },
  batchChangeCheckbox: { load, props: { mode: 'multi' } },
  batchGiftChangeCheckbox: { load, props: { mode: 'gift' } },
})
