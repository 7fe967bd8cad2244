import { definePages } from '@/platform'

const load = () => import('./TrackingPage.vue')

export default definePages('pages/Report/orderTrackingReport', {
  orderTrackingReportList: { load, moduleCode: 'orderTrackingReport' },
  'base/landscapescreen': { load, props: { isTurned: true } },
})
