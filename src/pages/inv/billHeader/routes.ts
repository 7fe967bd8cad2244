/*
 * Registers the page for a bill's remaining header fields, imported on demand.
 */
import { definePages } from '@/platform'

export default definePages('pages/inv/billHeader', {
  billHeader: {
    load: () => import('./HeaderPage.vue'),
    style: { navigationBarTitleText: ['moreInformation', '更多信息'] },
  },
})
