import type { PriceRule, ServicePrefix } from '@/api'
import type { QtyKey, Text } from '@/bills'

export type SaleKey =
  | 'soldOrder'
  | 'soldShipment'
  | 'soldOutStock'
  | 'salesReturnOrder'
  | 'soldReturnInStock'
  | 'saleSoChange'

/** The header's record of where goods go to, and what it calls the one who takes them. */
interface Delivery {
  key: 'consignee' | 'saleDnDelivery' | 'saleRtoDelivery'
  contact: 'consignee' | 'contactPerson'
  phone: 'consigneePhone' | 'phone'
}

/** What tells the six kinds of wholesale bills apart. */
export interface SaleKind {
  /** By which the pages around a bill know its kind. */
  type: number
  /** Names the rights, and the kind towards the back end. */
  pageKey: SaleKey
  service: ServicePrefix
  /** The service's own name, and where it calls things differently. */
  api: string
  calls: { lines: string; bySku?: string }
  title: Text
  listTitle: Text
  pages: { list: string; detail: string }
  /** The fields that name the bill when its lines are asked for, that count its pieces, and that bring its lines to a save. */
  idKey: string
  qtyKey: QtyKey
  lines: string
  /** Where lines keep their saved unique codes, and a save brings new ones. */
  codes?: string
  /** Where a piece must be whose unique code is scanned: 2 in a warehouse, 3 with a customer. Anywhere, where no codes are kept. */
  inventoryStatus?: number[]
  /** The number under which the checks of goods know it. */
  billType: number
  /** The number under which the stock check knows it, and whether the stock may be overdrawn at all. */
  stockCheck?: { billType: number; mayOverdraw: boolean }
  delivery?: Delivery
  /** What a new bill must say before it is saved. */
  asked: string[]
  /** What a line without a quantity is told. */
  noQty: Text
  /** Whole digits of an amount that is typed. */
  amountDigits?: number
  /** What of a source line is still open, where that kind is made of this one. */
  openKey?: string
  /** The fields that name whole bills, or lines of them, when it is made of others. */
  sources?: [bills: string, lines: string]
  /** Steps of the review that the service doesn't offer. */
  without?: ('retrieval' | 'antiAudit')[]
}

const pages = (folder: string, list: string, detail: string) => ({
  list: `pages/WholesaleApp/${folder}/${list}`,
  detail: `pages/WholesaleApp/${folder}/${detail}`,
})

export const kinds: Record<SaleKey, SaleKind> = {
  soldOrder: {
    type: 0,
    pageKey: 'soldOrder',
    service: 'sale',
    api: 'SaleSo',
    calls: { lines: 'GetSaleSoDtlList', bySku: 'GetSaleSoDtlListBySkuIds' },
    title: ['salesOrderDetail', '销售订单详情'],
    listTitle: ['salesOrderList', '销售订单列表'],
    pages: pages('salesOrderDocuments', 'salesOrderDocumentsList', 'salesOrderDocumentsModify'),
    idKey: 'soId',
    qtyKey: 'qty',
    lines: 'saleSoDtls',
    billType: 9,
    stockCheck: { billType: 1, mayOverdraw: true },
    delivery: { key: 'consignee', contact: 'consignee', phone: 'consigneePhone' },
    asked: ['customerId', 'stockId', 'deliveryDate', 'saleTypeId', 'financeClassId'],
    noQty: ['soldOrderApp0013', '明细销售数量不能为空'],
    amountDigits: 12,
    openKey: 'surplusQty',
  },
  soldShipment: {
    type: 1,
    pageKey: 'soldShipment',
    service: 'sale',
    api: 'SaleDn',
    calls: { lines: 'GetSaleDnDtlList', bySku: 'GetSaleDnDtlListBySkuIds' },
    title: ['shipmentDetail', '销售出货单详情'],
    listTitle: ['shipmentList', '销售出货单列表'],
    pages: pages('soldShipMentOrder', 'soldShipMentOrderList', 'soldShipMentOrderDetails'),
    idKey: 'dnId',
    qtyKey: 'deliveryQty',
    lines: 'saleDnDtls',
    billType: 3,
    stockCheck: { billType: 2, mayOverdraw: false },
    delivery: { key: 'saleDnDelivery', contact: 'contactPerson', phone: 'phone' },
    asked: [],
    noQty: ['soldOrderApp0024', '明细出货数量不能为空'],
    amountDigits: 12,
    openKey: 'canDeliveryQty',
    without: ['retrieval'],
    sources: ['saleSoIds', 'saleSoDtlIds'],
  },
  soldOutStock: {
    type: 2,
    pageKey: 'soldOutStock',
    service: 'inventoryPort',
    api: 'InvDoManagement',
    calls: { lines: 'GetSaleDnDtlList', bySku: 'GetInvDoDtlListBySkuIds' },
    title: ['saleOutboundDetail', '销售出库单详情'],
    listTitle: ['saleOutboundList', '销售出库单列表'],
    pages: pages('salesDeliveryOrder', 'salesDeliveryOrderList', 'salesDeliveryOrderModify'),
    idKey: 'doId',
    qtyKey: 'outQty',
    lines: 'invDoDtls',
    codes: 'invDoUniques',
    inventoryStatus: [2],
    billType: 4,
    stockCheck: { billType: 4, mayOverdraw: false },
    asked: ['customerId', 'stockId', 'financeClassId'],
    noQty: ['soldOrderApp0032', '明细出库数量不能为空'],
    amountDigits: 9,
    sources: ['saleDnIds', 'saleDnDtlIds'],
  },
  salesReturnOrder: {
    type: 3,
    pageKey: 'salesReturnOrder',
    service: 'sale',
    api: 'SaleRto',
    calls: { lines: 'GetSaleRtoDtlList', bySku: 'GetSaleRtoDtlListBySkuIds' },
    title: ['saleReturnDetail', '销售退货单详情'],
    listTitle: ['saleReturnList', '销售退货单列表'],
    pages: pages('salesOrderReturn', 'salesOrderReturnList', 'salesOrderReturnDetail'),
    idKey: 'rtoId',
    qtyKey: 'qty',
    lines: 'saleRtoDtls',
    billType: 7,
    delivery: { key: 'saleRtoDelivery', contact: 'contactPerson', phone: 'phone' },
    asked: ['customerId', 'stockId', 'returnDate', 'returnType', 'financeClassId'],
    noQty: ['soldOrderApp0029', '明细退货数量不能为空'],
    amountDigits: 12,
    openKey: 'surplusQty',
    sources: ['saleSoIds', 'saleSoDtlIds'],
  },
  soldReturnInStock: {
    type: 4,
    pageKey: 'soldReturnInStock',
    service: 'inventoryPort',
    api: 'InvRtoInboundManagement',
    calls: { lines: 'GetSaleDnDtlList', bySku: 'GetInvRtoInboundDtlListBySkuIds' },
    title: ['saleInboundDetail', '销售退货入库单详情'],
    listTitle: ['saleInboundList', '销售退货入库单列表'],
    pages: pages('returnSalesInStockOrder', 'returnSalesInStockOrderList', 'returnSalesInStockOrderDetail'),
    idKey: 'rtoId',
    qtyKey: 'qty',
    lines: 'invRtoInboundDtls',
    codes: 'invRtoInboundUniques',
    inventoryStatus: [3],
    billType: 8,
    asked: ['customerId', 'stockId', 'financeClassId'],
    noQty: ['soldOrderApp0020', '明细入库数量不能为空'],
    amountDigits: 9,
    without: ['antiAudit'],
    sources: ['saleRtoIds', 'saleRtoDtlIds'],
  },
  saleSoChange: {
    type: 5,
    pageKey: 'saleSoChange',
    service: 'sale',
    api: 'SaleSoChange',
    calls: { lines: 'GetSaleSoChangeDtlList' },
    title: ['saleChangeDetail', '销售变更单详情'],
    listTitle: ['saleChangeList', '销售变更单列表'],
    pages: pages('salesChangeOrder', 'salesChangeOrderList', 'salesChangeOrderDetail'),
    idKey: 'soChangeId',
    qtyKey: 'cancelQty',
    lines: 'saleSoChangeDtls',
    billType: 0,
    asked: ['customerId', 'stockId', 'responsibilityAttributionId', 'changeFieldId'],
    noQty: ['soldOrderApp0013', '明细销售数量不能为空'],
  },
}

/** Only a refusal hides one: where a chain has no such right, everybody sees it. */
export const salePrices: PriceRule = { seenBy: 'notRefused' }

export const kindOfType = (type: number | undefined) =>
  Object.values(kinds).find((kind) => kind.type === type) ?? kinds.soldOrder

/** Whose goods move: a store user works with the warehouse of his shop alone. */
export const movesStock = ({ codes }: SaleKind) => !!codes
