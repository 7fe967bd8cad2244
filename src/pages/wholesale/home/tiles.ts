import type { Text } from '@/api'

export interface Node {
  moduleCode: string
  childNodes?: Node[] | null
}

const functionArray: { applyName: string; description: Text; systemCode: string }[] = [
  { applyName: '销售订单', description: ['salesOrderHint', '客户订货'], systemCode: 'SalesOrderDocuments' },
  { applyName: '销售退货单', description: ['salesReturnHint', '客户要退回的商品'], systemCode: 'SalesOrderReturn' },
  {
    applyName: '销售退货入库单',
    description: ['returnInHint', '退回的商品入库'],
    systemCode: 'returnSalesInStockOrder',
  },
  { applyName: '销售出货单', description: ['shipmentHint', '订单先安排出货'], systemCode: 'soldShipMentOrder' },
  { applyName: '销售出库单', description: ['salesOutHint', '商品出库'], systemCode: 'salesDeliveryOrder' },
  { applyName: '销售变更单', description: ['salesChangeHint', '取消数量或改期'], systemCode: 'salesChangeOrder' },
]

/** The lists that the user's module tree allows. Where it has a group of sales functions, only that group counts. */
export function tilesOf(tree: Node[]) {
  const below = tree.find(({ moduleCode }) => moduleCode === 'WholesaleApp')?.childNodes ?? []
  const allowed = below.find(({ moduleCode }) => moduleCode === 'SaleFun')?.childNodes ?? below
  return functionArray.filter(({ systemCode }) => allowed.some(({ moduleCode }) => moduleCode === systemCode))
}
