import { hasPage, listedBills, pageAddress, pages, toast } from '@/platform'

/** The detail page of each bill type, by its name in messages. Other kinds declare theirs in their `routes.ts`. */
export const billTypeRouteMap: Record<string, string> = {
  其它入库单: 'pages/inv/otherWarehousingReceipts/otherWarehousingReceiptsDetail',
  调拨入库单: 'pages/inv/transferReceipt/transferReceiptModify',
  调拨申请单: 'pages/inv/applicationForAllocation/applicationForAllocationDetail',
  其它入库申请单: 'pages/inv/otherApplication/otherApplicationDetail',
  其它出库申请单: 'pages/inv/otherOutOfStockApply/otherOutOfStockApplyDetail',
  盘点单: 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail',
  调拨出库单: 'pages/inv/transferOutOfStock/transferOutOfStockDetail',
  其它出库单: 'pages/inv/otherOuthousingReceipts/otherOuthousingReceiptsDetail',
  发货单: 'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify',
  批次库存查询: 'pages/inv/batchInventory/batchInventoryList',
  物料申请单: 'pages/StoreTerminal/PropsAndMaterials/materialReq/materialReqDetail',
  新店道具申请单: 'pages/StoreTerminal/PropsAndMaterials/StoreDecoration/storedecorationDetail',
  日常陈列道具申请单: 'pages/StoreTerminal/PropsAndMaterials/stPropApplicationForm/stPropApplicationFormDetail',
  签收反馈单: 'pages/StoreTerminal/PropsAndMaterials/signForFeedback/signForFeedbackDetail',
  客户申请: 'pages/StoreTerminal/PropsAndMaterials/custApplicationOpen/custApplicationOpenDetail',
  店铺申请: 'pages/StoreTerminal/PropsAndMaterials/applicationOpen/applicationOpenDetail',
  闭店申请: 'pages/StoreTerminal/PropsAndMaterials/cancellingApply/cancellingApplyDetail',
  客户解约申请单: 'pages/StoreTerminal/PropsAndMaterials/custCancellingApply/custCancellingApplyDetail',
  采购订单: 'pages/supplyChain/purchaseOrder/purchaseOrderDetail/purchaseOrderDetail',
  采购到货单: 'pages/supplyChain/purchaseDelivery/purchaseDeliveryDetail/purchaseDeliveryDetail',
  采购入库单: 'pages/supplyChain/purchaseStockIn/purchaseStockInDetail/purchaseStockInDetail',
  采购退货单: 'pages/supplyChain/purchaseReturn/purchaseReturnDetail/purchaseReturnDetail',
  采购退货出库单: 'pages/supplyChain/purchaseStockOut/purchaseStockOutDetail/purchaseStockOutDetail',
  销售订单: 'pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsModify',
  销售退货单: 'pages/WholesaleApp/salesOrderReturn/salesOrderReturnDetail',
  销售变更单: 'pages/WholesaleApp/salesChangeOrder/salesChangeOrderDetail',
  销售退货入库单: 'pages/WholesaleApp/returnSalesInStockOrder/returnSalesInStockOrderDetail',
  销售出货单: 'pages/WholesaleApp/soldShipMentOrder/soldShipMentOrderDetails',
  销售出库单: 'pages/WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify',
  智能传款: 'pages/Buyer/intelligentMapping/intelligentMapping',
}

/** The bill that a message is about. Some messages have an `id`; the detail page gets `billNo`. */
interface BillMessage {
  id?: unknown
  billNo?: unknown
  ouId?: unknown
}

/** Opens a bill by the Chinese name of its type. */
export function jumpToPage(billType: string, { item = {} }: { item?: BillMessage } = {}) {
  if (!billType) return
  const name = billType === '网络订单' ? '发货单' : billType
  const route = billTypeRouteMap[name] ?? listedBills().find((bill) => bill.name[1] === name)?.detail
  if (!route || !hasPage(route)) return toast(`${name}功能正在开发中...`)
  void pages.root.open(
    pageAddress(route, { id: item.id ? item.billNo : undefined, ouId: name === '发货单' ? item.ouId : undefined }),
  )
}
