import { definePages } from '@/platform'

export default definePages('pages/inv/applicationForAllocation', {
  applicationForAllocationList: {
    load: () => import('./RequestList.vue'),
    moduleCode: {
      applicationForAllocationForShopTools: '',
      listOfRequirementsForShopTools: 'Value=listOfRequirements',
      returnInvoiceForShopTools: 'Value=returnInvoice',
    },
    bill: {
      name: ['applicationForAllocation', '调拨申请单'],
      detail: 'pages/inv/applicationForAllocation/applicationForAllocationDetail',
    },
  },
  applicationForAllocationDetail: { load: () => import('./RequestBill.vue') },
  applicationForAllocationMore: {
    load: () => import('./RequestMore.vue'),
    style: { navigationBarTitleText: ['moreInformation', '更多信息'] },
  },
  applicationForAllocationCreat: {
    load: () => import('./CirculationList.vue'),
    style: { navigationBarTitleText: ['forwardRequests', '申请单流转'] },
  },
  'applicationForAllocationWatchSalesAndInv/applicationForAllocationWatchSalesAndInv': {
    load: () => import('./salesAndInv/SalesAndInv.vue'),
  },
  'applicationForAllocationWatchReason/applicationForAllocationWatchReason': {
    load: () => import('./DefectReasons.vue'),
  },
})
