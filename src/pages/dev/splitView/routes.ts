import { definePages } from '@/platform'

/** A list with its details, to see the split view on a tablet. Not part of the built app. */
export default import.meta.env.DEV
  ? definePages('dev/splitView', {
      list: { load: () => import('./DemoList.vue'), style: { navigationBarTitleText: '调拨出库' } },
      bill: { load: () => import('./DemoBill.vue') },
    })
  : []
