import { definePages } from '@/platform'

const page = { load: () => import('./SearchPage.vue') }

export default [
  ...definePages('pages/BIreport/POSBi/Performancetargets/base', { searchPages: page }),
  ...definePages('pages/BIreport/POSBi/ProductAnalysis/base', { searchPages: page }),
  ...definePages('pages/Report', {
    'searchPages/searchPages': page,
    'searchPagesCopy/searchPagesCopy': page,
    'biReportDay/seachPages': page,
  }),
]
