import { definePages, type PageDefinition } from '@/platform'

/** One list and one bill page serve the kinds of wholesale bills. */
function pagesOf(folder: string, list: string, detail: string, kind: string, moduleCode: string): PageDefinition[] {
  return definePages(`pages/WholesaleApp/${folder}`, {
    [list]: { load: () => import('./SaleList.vue'), props: { kind }, moduleCode },
    [detail]: { load: () => import('./SaleBill.vue'), props: { kind } },
  })
}

export default [
  ...pagesOf(
    'salesOrderDocuments',
    'salesOrderDocumentsList',
    'salesOrderDocumentsModify',
    'soldOrder',
    'SalesOrderDocuments',
  ),
  ...pagesOf(
    'soldShipMentOrder',
    'soldShipMentOrderList',
    'soldShipMentOrderDetails',
    'soldShipment',
    'soldShipMentOrder',
  ),
  ...pagesOf(
    'salesDeliveryOrder',
    'salesDeliveryOrderList',
    'salesDeliveryOrderModify',
    'soldOutStock',
    'salesDeliveryOrder',
  ),
  ...pagesOf(
    'salesOrderReturn',
    'salesOrderReturnList',
    'salesOrderReturnDetail',
    'salesReturnOrder',
    'SalesOrderReturn',
  ),
  ...pagesOf(
    'returnSalesInStockOrder',
    'returnSalesInStockOrderList',
    'returnSalesInStockOrderDetail',
    'soldReturnInStock',
    'returnSalesInStockOrder',
  ),
  ...definePages('pages/WholesaleApp/salesChangeOrder', {
    salesChangeOrderList: {
      load: () => import('./SaleList.vue'),
      props: { kind: 'saleSoChange' },
      moduleCode: 'salesChangeOrder',
    },
    salesChangeOrderDetail: { load: () => import('./change/ChangeBill.vue') },
  }),
  ...definePages('pages/WholesaleApp/selectSource', {
    selectSource: { load: () => import('./source/SourcePage.vue') },
  }),
  ...definePages('pages/WholesaleApp/salesOrderDocuments', {
    customerModify: {
      load: () => import('./HeaderPage.vue'),
      style: { navigationBarTitleText: ['moreInformation', '更多信息'] },
    },
  }),
]
