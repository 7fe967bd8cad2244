import { statusNames, type BillKind } from '../engine/kind'
import { parameters } from '../engine/parameters'
import { refuse } from '../service'
import type { World } from '../world'
import { schemeOf } from './buyOutSchemes'
import { buyOutPrice, demoBuyOuts } from './buyOutPrices'
import { billWithCode, checkAgainstSource, billsMadeFrom } from './progress'
import { demoRequests } from './requestDemo'
import { checkDetails, checkQuantity, checkSides, movesOf } from './sides'
import { demoTransfers } from './transferDemo'
import { sideTotals, differingLines, inSide, splitByBatch, outSide } from './transferSides'
import { checkShop, wholeLists } from './wholeOrder'

/*
 * Buy-out orders become allocation requests, and these become transfers. The kinds are in one file because each checks
 * the others: none takes more than its source has left, and none can be reversed once another bill was made from it.
 */

/** What a shop buys out under a scheme. Allocation requests are made from it. */
export const buyOut: BillKind = {
  file: 'buyOut',
  prefix: 'MD',
  pageKey: 'buyOutBill',
  status: 'status',
  whose: ({ shopId }) => ({ shopId }),
  header: {
    ouId: 0,
    shopId: 0,
    buyOutId: 0,
    buyOutName: '',
    buyOutType: 0,
    buyOutsTypeName: '',
    stockId: 0,
    stockName: '',
    paymentWay: 0,
    paymentWayName: '',
    paymentRatio: '',
    paymentStatus: 0,
    paymentStatusName: '',
    isDistribution: 0,
    remark: '',
  },
  lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {}, joins: () => true },
  lists: wholeLists,
  check(bill, world) {
    checkShop(bill, world)
    if (schemeOf(bill.buyOutId).buyOutTypeid === 2 && !Number(bill.stockId)) refuse('请选择发货仓库')
  },
  checkLines(bill, world) {
    if (!bill.lines.length) refuse('请先添加明细！')
    if (bill.lines.some((line) => buyOutPrice(world, bill, line) === undefined)) refuse('商品不在买断方案内!')
  },
  isReady: (bill) => checkQuantity(bill.lines, 'qty'),
  mayReturn(bill, world) {
    if (billsMadeFrom(world, request, bill.billCode).length) refuse('单据已流转，不能反审核')
  },
  demo: (world) => demoBuyOuts(world, buyOut),
}

/** The number under which allocation requests name a buy-out order as their source. */
export const buyOutType = 31
/** The number under which transfers name an allocation request. */
export const requestType = 11

/** How goods are sent, and to whom. */
const delivery = {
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
}

/** An allocation request: asks for goods and moves none. Transfers are made from it. */
export const request: BillKind = {
  file: 'request',
  prefix: 'DS',
  pageKey: 'applicationForAllocation',
  name: '调拨申请单',
  billType: 11,
  labelType: 11,
  waitsFor: 'inStockId',
  status: 'status',
  header: {
    outOuId: '',
    outStockId: '',
    inOuId: '',
    inStockId: '',
    billDate: '',
    preOutDate: '',
    manualCode: '',
    remark: '',
    ...delivery,
  },
  lines: {
    qty: 'qty',
    batch: 'batchNo',
    codes: 'codes',
    fields: { discount: 1, moveReason: '', remark: '' },
    joins: (line, row) => line.batchNo === (row.batchNo ?? ''),
  },
  lists: { create: 'reqDtlCreateDtoList', update: 'reqDtlUpdateDtoList', remove: 'reqDtlDeleteDtoList' },
  whose: (bill) => ({ stockId: [bill.outStockId, bill.inStockId] }),
  check: checkSides,
  checkLines(bill, world) {
    if (bill.sBillTypeid === buyOutType)
      checkAgainstSource(world, bill, billWithCode(world, buyOut, bill.sBillNo), request)
  },
  isReady(bill, world) {
    checkQuantity(bill.lines, 'qty')
    request.checkLines!(bill, world)
  },
  mayReturn(bill, world) {
    if (transfersFrom(world, bill.billCode).length) refuse('单据已流转，不能反审核')
  },
  demo: (world) => demoRequests(world, request),
}

const transferLists = {
  create: 'inoutDtlCreatList',
  update: 'inoutDtlUpdateList',
  remove: 'inoutDtlDeleteDtoList',
  addCodes: 'inoutUniqueCreatList',
  removeCodes: 'inoutUniqueDeleteDtoList',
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
    ...delivery,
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
  lists: transferLists,
  whose: (bill) => ({ stockId: [bill.outStockId, bill.inStockId] }),
  // The receiving shop sees the transfer, but only the sending side changes it, unless the chain lets shops fetch their goods.
  writer: (bill, world) => ({
    stockId: parameters(world).KC0025 === '1' ? [bill.outStockId, bill.inStockId] : bill.outStockId,
  }),
  check: checkSides,
  checkLines(bill, world) {
    const isBound = bill.sBillTypeid === requestType && parameters(world).KC0043 === '0'
    if (isBound) checkAgainstSource(world, bill, billWithCode(world, request, bill.sBillNo), transferOut)
  },
  isReady: (bill, world) => checkDetails(bill.lines, world, outSide),
  source: () => request,
  needsTwo: (bill, world) => sideTotals(world, bill, 'outQty').amount > 100_000,
  moves: (bill) => movesOf(bill.lines, bill.outStockId, -1, outSide),
  mayReturn(bill) {
    if (bill.inBillStatus !== 0) refuse(`调拨入库单${statusNames[bill.inBillStatus]}，不能反审核`)
    // Quantities that were filled in automatically haven't been counted by anybody yet.
    if (bill.inCreatedBy && bill.lines.some((line) => line.inQty))
      refuse(`调入方已清点单据${bill.billCode}的商品，不能反审核`)
  },
  afterStatusChange(bill) {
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
    parts: splitByBatch,
    isNeeded: (line) => line.outQty !== undefined,
    codeFault(bill, code) {
      const wasSent = bill.lines.some((line) =>
        line.outCodes?.some((sent: { productUniqueCode: string }) => sent.productUniqueCode === code),
      )
      return wasSent ? undefined : `唯一码 ${code} 不在调出单中`
    },
  },
  lists: transferLists,
  whose: (bill) => ({ stockId: bill.inStockId }),
  isReady(bill) {
    if (differingLines(bill).length) refuse('商品调入数量不等于调出数量，请先核对')
  },
  moves: (bill) => movesOf(bill.lines, bill.inStockId, 1, inSide),
  demo: transferOut.demo,
}

/** The transfers made from another bill, without voided ones. */
export const transfersFrom = (world: World, sBillNo: string) => billsMadeFrom(world, transferOut, sBillNo)
