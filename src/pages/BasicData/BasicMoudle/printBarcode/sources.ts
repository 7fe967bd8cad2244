/*
 * Tells the label page which kinds of source it offers and which service gives the goods of each
 * bill. Bills that are answered by the same service share one service and path pair. The goods
 * file and scanning have no such pair, since no bill stands behind them.
 */
import type { ServicePrefix, Text } from '@/api'

/** Where the goods come from that get labels. */
export interface Source {
  /** By which the services know the kind of bill. */
  itemValue: number
  /**
   * A text key with its Chinese fallback.
   */
  itemName: Text
  /** Of a bill: who lists its goods. */
  lines?: [service: ServicePrefix, path: string]
}

const purchase: Source['lines'] = ['scmrpt', 'PurchaseReport/QueryPrintBarCodeData']
const transfer: Source['lines'] = ['invrePort', 'BarcodePrintManagement/QueryPrintBarCodeData']
const sale: Source['lines'] = ['sale', 'PublicManagement/QueryPrintBarCodeData']
const warehouse: Source['lines'] = ['inventoryPort', 'SaleBillPublic/QueryPrintBarCodeData']

/**
 * These two are exported on their own and also stand in the list below as the same objects, so a
 * comparison by identity works.
 */
export const goodsSource: Source = { itemValue: 1, itemName: ['goods', '商品档案'] }
export const scanSource: Source = { itemValue: 101, itemName: ['scanCodeSku', '扫码'] }

/**
 * Each `itemValue` must stay unique and as the services know it; the order here is free of meaning
 * for them.
 */
export const billsTypeArr: Source[] = [
  goodsSource,
  scanSource,
  { itemValue: 801, itemName: ['purchaseOrder', '采购订单'], lines: purchase },
  { itemValue: 802, itemName: ['purchaseToGoods', '采购到货单'], lines: purchase },
  { itemValue: 2, itemName: ['purchaseInStock', '采购入库单'], lines: purchase },
  { itemValue: 804, itemName: ['purchaseReturnOrder', '采购退货单'], lines: purchase },
  { itemValue: 6, itemName: ['rerurnoutboundorder', '采购退货出库单'], lines: purchase },
  { itemValue: 11, itemName: ['invMovereqCode', '调拨申请单'], lines: transfer },
  { itemValue: 12, itemName: ['traInReceipt', '调拨入库单'], lines: transfer },
  { itemValue: 13, itemName: ['traOutReceipt', '调拨出库单'], lines: transfer },
  { itemValue: 3, itemName: ['shippingOrders', '销售出货单'], lines: sale },
  { itemValue: 7, itemName: ['returnOrders', '销售退货单'], lines: sale },
  { itemValue: 9, itemName: ['salesOrders', '销售订单'], lines: sale },
  { itemValue: 4, itemName: ['salesOutOrders', '销售出库单'], lines: warehouse },
  { itemValue: 8, itemName: ['salesInOrders', '销售退货入库单'], lines: warehouse },
]
