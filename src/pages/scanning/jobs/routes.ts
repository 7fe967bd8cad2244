import { definePages, type PageDefinition } from '@/platform'

/** Each kind of work has a list, a job page and a page to scan on, with a second address for Android (`…WorkN`). */
const pagesOf = (folder: string, kind: string, name: string): PageDefinition[] =>
  definePages(`pages/inv/${folder}/${name}`, {
    [`${name}List`]: { load: () => import('@/scanJobs/ScanJobList.vue'), props: { kind } },
    [`${name}Detail`]: { load: () => import('@/scanJobs/ScanJobPage.vue'), props: { kind } },
    [`${name}Work`]: { load: () => import('@/scanJobs/ScanWorkPage.vue'), props: { kind } },
    [`${name}WorkN`]: { load: () => import('@/scanJobs/ScanWorkPage.vue'), props: { kind } },
  })

/** By the folders of their addresses. */
const work = {
  inboundScanning: {
    purchaseStockIn: 'purchaseStockInScan',
    transferStockIn: 'transferStockInScan',
    salesReturnIn: 'salesReturnInScan',
    otherInbound: 'otherInboundScan',
  },
  outboundScanning: {
    saleOutbound: 'salesOutboundScan',
    saleOutboundReview: 'salesOutboundReviewScan',
    allocationOutbound: 'allocationOutboundScan',
    purchaseReturnOutbound: 'purchaseReturnOutboundScan',
    otherOutbound: 'otherOutboundScan',
  },
}

const menu = (way: string) => ({
  load: () => import('@/scanJobs/ScanMenu.vue'),
  props: { way },
  moduleCode: `${way}ScanningForShopTools`,
})

export default [
  ...definePages('pages/inv', {
    'inboundScanning/inboundScanning': menu('inbound'),
    'outboundScanning/outboundScanning': menu('outbound'),
  }),
  ...Object.entries(work).flatMap(([folder, kinds]) =>
    Object.entries(kinds).flatMap(([kind, name]) => pagesOf(folder, kind, name)),
  ),
]
