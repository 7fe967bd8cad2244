import { definePages, type PageBill, type PageDefinition } from '@/platform'

/** One list and one bill page serve the kinds of wholesale bills. */
function pagesOf(
  folder: string,
  list: string,
  detail: string,
  kind: string,
  moduleCode: string,
  name: PageBill['name'],
): PageDefinition[] {
  return definePages(`pages/WholesaleApp/${folder}`, {
    [list]: {
      load: () => import('./SaleList.vue'),
      props: { kind },
      moduleCode,
      bill: { name, detail: `pages/WholesaleApp/${folder}/${detail}` },
    },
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
    ['salesOrder', '销售订单'],
  ),
  ...pagesOf(
    'soldShipMentOrder',
    'soldShipMentOrderList',
    'soldShipMentOrderDetails',
    'soldShipment',
    'soldShipMentOrder',
    ['shipment', '销售出货单'],
  ),
  ...pagesOf(
    'salesDeliveryOrder',
    'salesDeliveryOrderList',
    'salesDeliveryOrderModify',
    'soldOutStock',
    'salesDeliveryOrder',
    ['saleOutbound', '销售出库单'],
  ),
  ...pagesOf(
    'salesOrderReturn',
    'salesOrderReturnList',
    'salesOrderReturnDetail',
    'salesReturnOrder',
    'SalesOrderReturn',
    ['saleReturn', '销售退货单'],
  ),
  ...pagesOf(
    'returnSalesInStockOrder',
    'returnSalesInStockOrderList',
    'returnSalesInStockOrderDetail',
    'soldReturnInStock',
    'returnSalesInStockOrder',
    ['saleInbound', '销售退货入库单'],
  ),
  ...definePages('pages/WholesaleApp/salesChangeOrder', {
    salesChangeOrderList: {
      load: () => import('./SaleList.vue'),
      props: { kind: 'saleSoChange' },
      moduleCode: 'salesChangeOrder',
      bill: {
        name: ['saleChange', '销售变更单'],
        detail: 'pages/WholesaleApp/salesChangeOrder/salesChangeOrderDetail',
      },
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
