import { definePages } from '@/platform'

/** What buyers and suppliers look up. The pages only look alike: each asks in its own way. */
export default [
  ...definePages('pages/supplyChain/purchaseOrderInquiry', {
    purchaseOrderInquiryList: {
      load: () => import('./orders/OrderInquiry.vue'),
      moduleCode: 'purchaseOrderInquiryApp',
    },
    'purchaseOrderInquiryDetail/purchaseOrderInquiryDetail': { load: () => import('./orders/OrderDetail.vue') },
  }),
  ...definePages('pages/supplyChain/supplierReconciliationAndPay', {
    supplierReconciliationAndPayList: {
      load: () => import('./reconciliation/ReconciliationList.vue'),
      moduleCode: 'supplierReconciliationAndPay',
    },
    'paymentDetail/paymentDetail': { load: () => import('./reconciliation/PaymentDetail.vue') },
  }),
  ...definePages('pages/supplyChain/supplierInventoryInquiryReport', {
    supplierInventoryInquiryReportList: {
      load: () => import('./supplierStock/StockReport.vue'),
      moduleCode: 'supplierInventoryInquiryReport',
    },
  }),
  ...definePages('pages/supplyChain/procurementInvSummarySheet', {
    procurementInvSummarySheetList: {
      load: () => import('./summary/SummarySheet.vue'),
      moduleCode: 'procurementInvSummarySheet',
    },
  }),
]
