import type { ServicePrefix, Text } from '@/api'
import { billName, routeOfModule } from '@/platform'

/** Where the goods for the labels come from. */
export interface Source {
  /** The number by which the services know the kind of bill. */
  itemValue: number
  itemName: Text
  /** The service that lists the goods of a bill; missing for other sources. */
  lines?: [service: ServicePrefix, path: string]
}

const purchase: Source['lines'] = ['scmrpt', 'PurchaseReport/QueryPrintBarCodeData']
const transfer: Source['lines'] = ['invrePort', 'BarcodePrintManagement/QueryPrintBarCodeData']
const sale: Source['lines'] = ['sale', 'PublicManagement/QueryPrintBarCodeData']
const warehouse: Source['lines'] = ['inventoryPort', 'SaleBillPublic/QueryPrintBarCodeData']

export const goodsSource: Source = { itemValue: 1, itemName: ['goods', '商品档案'] }
export const scanSource: Source = { itemValue: 101, itemName: ['scanCodeSku', '扫码'] }

/** Kinds of bills have the names of their lists. The label services identify them by numbers, and the text packs by keys. */
const bills = (itemValue: number, key: string, moduleCode: string, lines: Source['lines']): Source => ({
  itemValue,
  itemName: [key, billName(routeOfModule(moduleCode))[1]],
  lines,
})

export const billsTypeArr: Source[] = [
  goodsSource,
  scanSource,
  bills(801, 'purchaseOrder', 'purchaseOrder', purchase),
  bills(802, 'purchaseToGoods', 'purchaseDelivery', purchase),
  bills(2, 'purchaseInStock', 'purchaseStockIn', purchase),
  bills(804, 'purchaseReturnOrder', 'purchaseReturn', purchase),
  bills(6, 'rerurnoutboundorder', 'purchaseStockOut', purchase),
  bills(11, 'invMovereqCode', 'applicationForAllocationForShopTools', transfer),
  bills(12, 'traInReceipt', 'transferReceiptForShopTools', transfer),
  bills(13, 'traOutReceipt', 'transferOutOfStockForShopTools', transfer),
  bills(3, 'shippingOrders', 'soldShipMentOrder', sale),
  bills(7, 'returnOrders', 'SalesOrderReturn', sale),
  bills(9, 'salesOrders', 'SalesOrderDocuments', sale),
  bills(4, 'salesOutOrders', 'salesDeliveryOrder', warehouse),
  bills(8, 'salesInOrders', 'returnSalesInStockOrder', warehouse),
]
