import type { PriceRule, Text } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { SaleKey, SaleKind } from './kind'

export type { SaleKey, SaleKind } from './kind'

const pages = (folder: string, list: string, detail: string) => ({
  list: `pages/WholesaleApp/${folder}/${list}`,
  detail: `pages/WholesaleApp/${folder}/${detail}`,
})

const always = () => true
const never = () => false
const termFields = ['priceModeId', 'amountComputationModeId', 'taxComputationModeId']
const inspectionFields = ['inspector', 'deptId']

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
    listDates: [[['DeliveryDate', '交货日期'], 'DeliveryDate']],
    fields: ['deliveryDate', 'saleTypeId', ...termFields, 'saleEmployeeId', 'financeClassId'],
    needsStock: ({ Sale0002 }) => Sale0002 === '1',
    hasContracts: true,
    idKey: 'soId',
    qtyKey: 'qty',
    lines: 'saleSoDtls',
    linesHaveDay: true,
    amountRight: 'Money',
    billType: 9,
    stockCheck: {
      billType: 1,
      mayOverdraw: true,
      mayBeShort: false,
      isNeeded: ({ isDirect, isHeldByOrder }) => !isDirect && isHeldByOrder,
    },
    delivery: { key: 'consignee', contact: 'consignee', phone: 'consigneePhone' },
    newBillFields: ['customerId', 'stockId', 'deliveryDate', 'saleTypeId', 'financeClassId'],
    noQty: ['soldOrderApp0013', '明细销售数量不能为空'],
    amountDigits: 12,
    openOf: ({ surplusQty }) => surplusQty,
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
    listDates: [[['DnDate', '出货日期'], 'DnDate']],
    fields: ['dnDate', 'amountComputationModeId', 'taxComputationModeId'],
    needsStock: never,
    idKey: 'dnId',
    qtyKey: 'deliveryQty',
    lines: 'saleDnDtls',
    amountRight: 'Price',
    billType: 3,
    stockCheck: {
      billType: 2,
      mayOverdraw: false,
      mayBeShort: true,
      isNeeded: ({ isDirect, isHeldByOrder, sourceType }) => sourceType !== 1 && (isDirect || !isHeldByOrder),
    },
    delivery: { key: 'saleDnDelivery', contact: 'contactPerson', phone: 'phone' },
    newBillFields: [],
    noQty: ['soldOrderApp0024', '明细出货数量不能为空'],
    amountDigits: 12,
    openOf: ({ deliveryQty, outQty }) =>
      outQty === undefined ? undefined : Math.max(FLOAT_CALC.subtract(Number(deliveryQty), Number(outQty)), 0),
    without: ['retrieval'],
    madeOf: 'soldOrder',
    joins: 'alike',
    onlyOrdered: true,
    sources: ['saleSoIds', 'saleSoDtlIds'],
  },
  soldOutStock: {
    type: 2,
    pageKey: 'soldOutStock',
    service: 'inventoryPort',
    api: 'InvDoManagement',
    calls: { lines: 'GetSaleDnDtlList', bySku: 'GetInvDoDtlListBySkuIds', addSources: 'AddDoDtlByDnDtl' },
    title: ['saleOutboundDetail', '销售出库单详情'],
    listTitle: ['saleOutboundList', '销售出库单列表'],
    pages: pages('salesDeliveryOrder', 'salesDeliveryOrderList', 'salesDeliveryOrderModify'),
    listDates: [],
    fields: [...termFields, ...inspectionFields, 'financeClassId'],
    needsStock: always,
    idKey: 'doId',
    qtyKey: 'outQty',
    lines: 'invDoDtls',
    amountRight: 'Price',
    codes: 'invDoUniques',
    inventoryStatus: [2],
    scansOwnStock: true,
    scannedSource: 3,
    billType: 4,
    stockCheck: { billType: 4, mayOverdraw: false, mayBeShort: true, isNeeded: always },
    newBillFields: ['customerId', 'stockId', 'financeClassId'],
    noQty: ['soldOrderApp0032', '明细出库数量不能为空'],
    amountDigits: 9,
    madeOf: 'soldShipment',
    sources: ['saleDnIds', 'saleDnDtlIds'],
  },
  salesReturnOrder: {
    type: 3,
    pageKey: 'salesReturnOrder',
    routeName: 'salesOrderReturn',
    service: 'sale',
    api: 'SaleRto',
    calls: { lines: 'GetSaleRtoDtlList', bySku: 'GetSaleRtoDtlListBySkuIds' },
    title: ['saleReturnDetail', '销售退货单详情'],
    listTitle: ['saleReturnList', '销售退货单列表'],
    pages: pages('salesOrderReturn', 'salesOrderReturnList', 'salesOrderReturnDetail'),
    listDates: [[['DeliveryDate', '交货日期'], 'DeliveryDate']],
    fields: ['returnDate', 'returnType', ...termFields, 'financeClassId'],
    needsStock: always,
    idKey: 'rtoId',
    qtyKey: 'qty',
    lines: 'saleRtoDtls',
    lineToo: ({ id, returnReason }) => ({ returnReason: returnReason || 0, ...(id ? { isEdit: true } : {}) }),
    amountRight: 'Money',
    billType: 7,
    delivery: { key: 'saleRtoDelivery', contact: 'contactPerson', phone: 'phone', isToStock: true },
    newBillFields: ['customerId', 'stockId', 'returnDate', 'returnType', 'financeClassId'],
    noQty: ['soldOrderApp0029', '明细退货数量不能为空'],
    amountDigits: 12,
    openOf: ({ surplusQty }) => surplusQty,
    madeOf: 'soldOrder',
    joins: 'alike',
    // Only goods that have left can be returned.
    sourceQty: 'outQty',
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
    listDates: [],
    fields: ['sbillNo', ...termFields, ...inspectionFields, 'financeClassId'],
    needsStock: always,
    idKey: 'rtoId',
    qtyKey: 'qty',
    lines: 'invRtoInboundDtls',
    amountRight: 'Price',
    codes: 'invRtoInboundUniques',
    inventoryStatus: [3],
    takesNewBatches: true,
    billType: 8,
    newBillFields: ['customerId', 'stockId', 'financeClassId'],
    noQty: ['soldOrderApp0020', '明细入库数量不能为空'],
    amountDigits: 9,
    without: ['antiAudit'],
    madeOf: 'salesReturnOrder',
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
    listDates: [],
    fields: ['responsibilityAttributionId', 'changeFieldId'],
    needsStock: never,
    idKey: 'soChangeId',
    qtyKey: 'cancelQty',
    lines: 'saleSoChangeDtls',
    linesHaveDay: true,
    limitsDiscount: true,
    neededQty: 'qty',
    amountRight: 'Price',
    madeOf: 'soldOrder',
    joins: 'any',
    takesOwnOrders: true,
    billType: 0,
    newBillFields: ['customerId', 'stockId', 'responsibilityAttributionId', 'changeFieldId'],
    noQty: ['soldOrderApp0013', '明细销售数量不能为空'],
  },
}

export const priceModes: Record<number, Text> = { 11: ['WholePrice', '批发价'], 12: ['RetailPrice', '零售价'] }

/** Prices are hidden from users to whom the right is refused. Where a chain doesn't have this right, everybody sees them. */
export const salePrices: PriceRule = { seenBy: 'notRefused' }

export const kindOfType = (type: number | undefined) =>
  Object.values(kinds).find((kind) => kind.type === type) ?? kinds.soldOrder

/** Whether the bill moves goods: then a store user works with the warehouse of that shop alone. */
export const movesStock = ({ codes }: SaleKind) => !!codes

/** The kind that a bill's sources are of. */
export const sourceOf = ({ madeOf }: SaleKind) => kinds[madeOf ?? 'soldOrder']

/** Whether bills of this kind are made from the other kind, directly or through a third. */
export const isMadeFrom = ({ madeOf }: SaleKind, other: SaleKind): boolean =>
  !!madeOf && (madeOf === other.pageKey || isMadeFrom(kinds[madeOf], other))
