import { definePages } from '@/platform'

/** Inquiries for buyers and suppliers. The pages look alike, but each uses another service. */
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
