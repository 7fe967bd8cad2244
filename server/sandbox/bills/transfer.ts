import { statusNames, type Bill, type BillKind } from '../engine/kind'
import { parameters } from '../engine/parameters'
import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { madeFrom } from './progress'
import { request } from './request'
import { checkDetails, checkSides, movesOf } from './sides'
import { demoTransfers } from './transferDemo'

/*
 * A transfer is one record with two sides. The sending side makes it and fills the out quantities; once that side has
 * taken effect, the receiving side fills the in quantities of the same lines.
 */

const outSide = { qty: 'outQty', codes: 'outCodes', batchOf: (line: { batchNo: string }) => line.batchNo }
export const inSide = {
  qty: 'inQty',
  codes: 'inCodes',
  batchOf: (line: { inBatchNo?: string; batchNo: string }) => line.inBatchNo || line.batchNo,
}

const lists = {
  create: 'inoutDtlCreatList',
  update: 'inoutDtlUpdateList',
  remove: 'inoutDtlDeleteDtoList',
  addCodes: 'inoutUniqueCreatList',
  removeCodes: 'inoutUniqueDeleteDtoList',
}

/** How many pieces of each SKU are still to come, in whatever batch. Below 0 there are too many. */
export function missingPieces({ lines }: Pick<Bill, 'lines'>) {
  const missing = new Map<number, number>()
  for (const line of lines)
    missing.set(line.skuId, (missing.get(line.skuId) ?? 0) + (line.outQty ?? 0) - (line.inQty ?? 0))
  return missing
}

/** The lines of goods that did not arrive as they were sent. */
export function differingLines(bill: Bill) {
  const { lines } = bill
  const missing = missingPieces(bill)
  return lines.filter((line) => missing.get(line.skuId) && line.outQty !== line.inQty)
}

/** Pieces whose batch nobody has named are of those that are still to come. */
function ofMissingBatches({ lines }: Bill, row: Fields): Fields[] {
  const parts: Fields[] = []
  let left = Number(row.inQty ?? 0)
  for (const line of row.inBatchNo ? [] : lines) {
    const inQty = Math.min(left, (line.outQty ?? 0) - (line.inQty ?? 0))
    if (line.skuId !== Number(row.skuId) || !line.batchNo || inQty <= 0) continue
    parts.push({ ...row, inQty, inBatchNo: inSide.batchOf(line as { batchNo: string }) })
    left -= inQty
  }
  return parts.length ? [...parts, ...(left ? [{ ...row, inQty: left }] : [])] : [row]
}

export const transferOut: BillKind = {
  file: 'transfer',
  prefix: 'DB',
  pageKey: 'transferOutOfStock',
  name: '调拨出库单',
  billType: 13,
  labelType: 13,
  statementType: 2,
  waitsFor: 'outStockId',
  status: 'outBillStatus',
  header: {
    outOuId: '',
    outStockId: '',
    inOuId: '',
    inStockId: '',
    outdate: '',
    indate: '',
    manualCode: '',
    remark: '',
    moveTypeId: '',
    moveModeId: 0,
    moveModeName: '',
    transportModeId: 0,
    transportModeName: '',
    logisticsId: 0,
    logisticsName: '',
    receiverName: '',
    receiverPhone: '',
    adAreaLevel1: '',
    adAreaLevel2: '',
    adAreaLevel3: '',
    completeAddress: '',
    expressRemark: '',
    freight: 0,
    outPicker: '',
    outInspector: '',
    outChecker: '',
    inInspector: '',
    inChecker: '',
  },
  lines: {
    qty: 'outQty',
    batch: 'batchNo',
    codes: 'outCodes',
    fields: { remark: '' },
    joins: (line, row) => line.batchNo === (row.batchNo ?? ''),
  },
  lists,
  whose: (bill) => ({ stockId: [bill.outStockId, bill.inStockId] }),
  // Who receives it sees it come, and takes nothing out of another's warehouse, unless the chain lets the shops fetch their goods.
  writer: (bill, world) => ({
    stockId: parameters(world).KC0025 === '1' ? [bill.outStockId, bill.inStockId] : bill.outStockId,
  }),
  check: checkSides,
  isReady: (bill, world) => checkDetails(bill.lines, world, outSide),
  source: () => request,
  needsTwo: (bill, world) => amountOf(world, bill, 'outQty').amount > 100_000,
  moves: (bill) => movesOf(bill.lines, bill.outStockId, -1, outSide),
  mayReturn(bill) {
    if (bill.inBillStatus !== 0) refuse(`调拨入库单${statusNames[bill.inBillStatus]}，不能反审核`)
    if (bill.lines.some((line) => line.inQty)) refuse(`调入方已清点单据${bill.billCode}的商品，不能反审核`)
  },
  after(bill) {
    const isOut = bill.outBillStatus === 4
    if (isOut === (typeof bill.inBillStatus === 'number')) return
    Object.assign(bill, { inBillStatus: isOut ? 0 : '', inCreatedBy: '', inCreaterId: 0 })
    bill.lines = bill.lines.filter((line) => line.outQty !== undefined)
    for (const line of bill.lines) Object.assign(line, { inQty: 0, inBatchNo: '', inCodes: [] })
  },
  demo: (world) => demoTransfers(world, transferOut),
}

export const transferIn: BillKind = {
  file: 'transfer',
  prefix: 'DB',
  pageKey: 'transferReceipt',
  name: '调拨入库单',
  billType: 12,
  labelType: 12,
  statementType: 2,
  waitsFor: 'inStockId',
  status: 'inBillStatus',
  header: { indate: '', inInspector: '', inChecker: '', inRemark: '' },
  lines: {
    qty: 'inQty',
    batch: 'inBatchNo',
    codes: 'inCodes',
    fields: { remark: '' },
    joins: (line, row) => !row.inBatchNo || (line.inBatchNo || line.batchNo) === row.inBatchNo,
    parts: ofMissingBatches,
    isNeeded: (line) => line.outQty !== undefined,
    codeFault(bill, code) {
      const wasSent = bill.lines.some((line) =>
        line.outCodes?.some((sent: { productUniqueCode: string }) => sent.productUniqueCode === code),
      )
      return wasSent ? undefined : `唯一码 ${code} 不在调出单中`
    },
  },
  lists,
  whose: (bill) => ({ stockId: bill.inStockId }),
  isReady(bill) {
    if (differingLines(bill).length) refuse('商品调入数量不等于调出数量，请先核对')
  },
  moves: (bill) => movesOf(bill.lines, bill.inStockId, 1, inSide),
  demo: transferOut.demo,
}

/** 1 not out yet, 3 on the way, 4 received; 0 was given up. */
export function businessStatus({ outBillStatus, inBillStatus }: Bill) {
  if (outBillStatus > 4) return 0
  return inBillStatus === 4 ? 4 : outBillStatus === 4 ? 3 : 1
}

/** The transfers made from another bill, but for those that were given up. */
export const transfersFrom = (world: World, sBillNo: string) => madeFrom(world, transferOut, sBillNo)

/** The pieces and the money of one side. */
export function amountOf(world: World, bill: Bill, qty: 'outQty' | 'inQty') {
  const { sku } = catalogue(world)
  return {
    qty: total(bill.lines, qty),
    amount: money(bill.lines.reduce((sum, line) => sum + (line[qty] ?? 0) * sku(line.skuId).retailPrice, 0)),
  }
}
