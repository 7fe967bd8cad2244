import { definePages } from '@/platform'

const load = () => import('./CameraPage.vue')

export default definePages('pages/customScan', {
  customScan: { load },
  kvCustomScan: { load, props: { title: ['scanCode', '扫码'] } },
})
