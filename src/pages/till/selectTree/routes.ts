import { definePages } from '@/platform'

const load = () => import('./SelectTreePage.vue')

export default definePages('pages/mobilePOS/base/selectTree', {
  selectTree: { load },
  selectTreeInfo: { load, props: { ownTexts: true } },
})
