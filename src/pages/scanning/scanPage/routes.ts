import { definePages } from '@/platform'

const load = () => import('./ScanPage.vue')
const style = { navigationBarTitleText: ['scanning', '扫描'] as const }

/** One page under two addresses: bills open the second on iOS, where the bar has a single option. */
export default [
  ...definePages('pages/inv/offlineScan', { offlineScan: { load, style } }),
  ...definePages('pages/inv/scan', { scan: { load, style, props: { isPlain: true } } }),
]
