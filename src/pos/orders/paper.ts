import { call, withLists } from '@/api'
import { serverTime } from '@/common'
import { subtract } from '@/common/posArithmetic'
import { events } from '@/platform'
import {
  preloadReceiptDesign,
  loadPrintConfigs,
  PrintExecution,
  type CounterPrintItem,
  type OrderPrintValue,
} from '@/print'
import { state } from '@/store'
import { changedQtyOf, withMark } from '../cart/pieces'
import { splitCommodityBySku } from '../cart/totals'
import { briefly } from '../counter/learnt'
import { organisationNumber, ReturnParameterValue } from '../counter/parameters'
import { POSCounterPrintList } from '../counter/printers'
import { till, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { logger } from '../counter/trace'
import type { SalesOrder } from './salesOrder'

// Failed printers are logged for those who look after the tills.
events.on('paperFailed', ({ why, ...paper }) => logger.error(logger.begin('sunmiPrintlogger', paper), why))

/** The pieces of a line that the kitchen has made before, and the line's place in its order. */
export type MadeLine = Pick<CartLine, 'seq'> &
  Partial<Pick<CartLine, 'productId' | 'qty'>> & { madeQty: number; at?: number }

const isOfSoldOrder = (sourceBillNo: unknown) => !!sourceBillNo && sourceBillNo !== '0'

/** What is made already: pieces that were placed while the order was on hold, and all lines of a sold order, kept or returned. */
export const madeBefore = (
  lines: (Pick<CartLine, 'seq' | 'qty' | 'placedQty' | 'sourceBillNo'> & Partial<Pick<CartLine, 'productId'>>)[],
): MadeLine[] =>
  lines
    .map(({ seq, productId, qty, placedQty = 0, sourceBillNo }, at) => ({
      seq,
      at,
      productId,
      qty,
      madeQty: isOfSoldOrder(sourceBillNo) ? qty : placedQty,
    }))
    .filter(({ madeQty }) => madeQty)

interface PaperRow {
  seq?: unknown
  productId?: unknown
  qty?: unknown
}

/**
 * Finds what was made of a row. The papers of a sold order may not number their rows: then the line at the same place counts,
 * if it has the same goods. In doubt, something is made twice rather than never.
 */
const madeOf = ({ seq, productId, qty }: PaperRow, at: number, madeLines: MadeLine[]) =>
  madeLines.find((line) =>
    Number(seq)
      ? line.seq === Number(seq)
      : line.at === at && String(line.productId) === String(productId) && Number(line.qty) === Number(qty),
  )

/** The rows of an order that the kitchen still has to make, without returned ones. */
export const stillToMake = <Row extends PaperRow>(rows: Row[], madeLines: MadeLine[]) =>
  rows
    .map((row, at) => ({ ...row, qty: subtract(Number(row.qty), madeOf(row, at, madeLines)?.madeQty ?? 0) }))
    .filter(({ qty }) => qty > 0)

export function kitchenMakesAny(lines: CartLine[]) {
  // The kitchen gets the parts of a package.
  const goods = splitCommodityBySku(lines)
  return stillToMake(goods, madeBefore(goods)).length > 0
}

/** Says of no more dishes that they were changed than there are: some may have been taken off since. */
function withTrueMark<Row extends PaperRow & { productProperty?: unknown }>(row: Row) {
  const [productProperty, qty] = [String(row.productProperty ?? ''), Number(row.qty)]
  return changedQtyOf({ productProperty, qty }) > qty
    ? { ...row, productProperty: withMark(productProperty, qty) }
    : row
}

function forKitchen(
  item: OrderPrintValue,
  madeLines: MadeLine[],
  kitchenReceipts: CounterPrintItem[],
  printSettlement: boolean,
) {
  const jobs = {
    item: { ...item, detailList: stillToMake(item.detailList, madeLines).map(withTrueMark) },
    kitchenReceipts,
    printSettlement,
  }
  return { KitchenReceiptData: jobs, orderingLabelData: jobs }
}

/** Lets the kitchen begin on an order that is still open. */
export async function printForKitchen(order: SalesOrder['sdPosOrderInputDto'], printers: CounterPrintItem[]) {
  const item = {
    ...order,
    // The back end adds these to orders that are sold.
    printTime: serverTime().toISOString(),
    counterName: till().counterName,
    saleTypeName: sale.currentSalesTypeName,
    detailList: order.detailList.map((line) => ({ ...line, specValueName: line.skuSpecValue })),
  } as unknown as OrderPrintValue
  // A user has asked for this, so it also prints at counters that print nothing automatically when a sale is settled.
  return PrintExecution(forKitchen(item, madeBefore(order.detailList), printers, false))
}

/** The count rises even if the paper gets stuck, so that every reprint is recorded. */
export const countPaper = (billCode: string) =>
  void call
    .put('retailPort', `SdPosOrder/UpdateOrderPrintCount?BillCode=${encodeURIComponent(billCode)}`, undefined, {
      quiet: true,
    })
    .catch(() => {})

/** An order as its papers show it. */
export const GetOrderPrintValue = async (Id: number): Promise<OrderPrintValue> =>
  withLists(
    await call.get<OrderPrintValue>('retailPort', 'SdPosOrder/GetOrderPrintValue', { Id, BillType: 0 }, briefly),
    'detailList',
  )

const receiptOf = (item: OrderPrintValue, printSettlement: boolean) => ({
  PrintingDataForReceipts: { item, printSettlement, SD0015: ReturnParameterValue('SD0015') },
})

/** Prints an order's receipt once more, and counts it. Throws a message for the cashier. */
export async function printOrder(id: number) {
  preloadReceiptDesign(false)
  const [item] = await Promise.all([GetOrderPrintValue(id), knowPrinter()])
  countPaper(item.billCode)
  await PrintExecution(receiptOf(item, false))
}

/** A till that has just begun may not know its receipt printer yet. */
const knowPrinter = async () => void (state.getInfo ??= (await loadPrintConfigs())[0] ?? null)

/** Orders whose kitchen papers are printed only on request, with the pieces that were made before. */
const unprintedOrders: Record<CounterPaper, Map<number, MadeLine[]>> = {
  KitchenReceiptData: new Map(),
  orderingLabelData: new Map(),
}

/**
 * Prints all papers of a sale: the receipt, and what the kitchen hasn't made before. `handedOver` is called once the print
 * queue has all that can be printed. For the rest, or without an answer, it throws a message for the cashier.
 */
export async function printPapers(id: number, madeLines: MadeLine[], handedOver: () => void) {
  preloadReceiptDesign(true)
  // A shop without kitchens needn't wait for their printers.
  const kitchens = organisationNumber('SD0163') ? POSCounterPrintList.known() : []
  const [item, printers] = await Promise.all([GetOrderPrintValue(id), kitchens, knowPrinter()])
  if (printers.length && !printers.some(({ isSettlementPrint }) => isSettlementPrint))
    for (const orders of Object.values(unprintedOrders)) orders.set(id, madeLines)
  await PrintExecution({ ...receiptOf(item, true), ...forKitchen(item, madeLines, printers, true) }).finally(handedOver)
}

export type CounterPaper = 'KitchenReceiptData' | 'orderingLabelData'

/** Marks a line as printed again, so that the kitchen doesn't make it a second time. */
export const asCopy = <Row extends { productProperty?: unknown }>(row: Row): Row => ({
  ...row,
  productProperty: ['补打', row.productProperty].filter(Boolean).join(),
})

/** Prints an order's kitchen tickets or labels, mostly once more. Returns how many papers that were. */
export async function printAtCounter(id: number, paper: CounterPaper) {
  const [order, kitchenReceipts] = await Promise.all([GetOrderPrintValue(id), POSCounterPrintList.known()])
  const madeLines = unprintedOrders[paper].get(id)
  unprintedOrders[paper].delete(id)
  const detailList = order.detailList
    .map((row, at) => (madeLines && !madeOf(row, at, madeLines) ? withTrueMark(row) : asCopy(row)))
    .filter((row) => Number(row.qty) > 0 && !isOfSoldOrder(row.sourceBillNo))
  const item = { ...order, detailList }
  return PrintExecution({ [paper]: { item, kitchenReceipts, printSettlement: false } })
}
