import { definePages } from '@/platform'

/** A bill with nothing in it but the scan page's options, to try them in any mix. Not part of the built app. */
export default import.meta.env.DEV
  ? definePages('dev/scanOpener', {
      bill: { load: () => import('./DemoBill.vue'), style: { navigationBarTitleText: '扫描单据' } },
    })
  : []
