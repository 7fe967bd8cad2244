/*
 * Declares the order tracking list under the path orderTrackingReport, with its module code.
 */
import { definePages } from '@/platform'

export default definePages('pages/Report/orderTrackingReport', {
  orderTrackingReportList: { load: () => import('./TrackingPage.vue'), moduleCode: 'orderTrackingReport' },
})
