import type { Bill, BillKind, Names } from '../engine/kind'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { ouOfStock, stocks } from '../world/stocks'
import { demoBill } from './demo'
import { billWithCode, checkAgainstSource, billsMadeFrom } from './progress'
import { checkDetails, checkQuantity, movesOf } from './sides'

/*
 * Goods that are received or issued for other reasons than transfers and purchases. An application requests the move,
 * and a receipt books it, with or without an application.
 */

const common = {
  manualCode: '',
  billDate: '',
  deptId: 0,
  deptName: '',
  sourceObjectTypeid: 0,
  sourceObjectTypeName: '',
  sourceObjectId: 0,
  sourceObjectName: '',
  remark: '',
}
const address = {
  receiverName: '',
  receiverPhone: '',
  completeAddress: '',
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  transportModeId: 0,
  transportModeName: '',
  logisticsId: 0,
  logisticsName: '',
}
const headers = {
  out: {
    outOuId: '',
    outOuName: '',
    outStockId: '',
    outStockName: '',
    otherOutTypeid: 0,
    otherOutTypeName: '',
    otherOutBilltypeid: 0,
    otherOutBilltypeName: '',
    ...common,
    ...address,
  },
  in: {
    inOuId: '',
    inStockId: '',
    inStockName: '',
    otherInTypeid: 0,
    otherInTypeName: '',
    otherInBilltypeid: 0,
    otherInBilltypeName: '',
    ...common,
  },
}

type Side = keyof typeof headers
const stockOf = (bill: Bill, side: Side) => bill[`${side}StockId`]

const check = (side: Side) => (bill: Bill, world: World) => {
  if (!Number(bill[`${side}OuId`])) refuse('请选择业务组织!')
  if (!stocks(world).some((stock) => stock.id === Number(stockOf(bill, side)))) refuse('请选择仓库名称!')
}

const lines = (qty: string): BillKind['lines'] => ({
  qty,
  batch: 'batchNo',
  codes: 'codes',
  fields: { discount: 1, fiscalClassId: 0, remark: '' },
  joins: (line, row) => line.batchNo === (row.batchNo ?? ''),
})

/** Status, warehouse, days ago, who, and the first article. */
type Demo = [status: number, stockId: number, daysAgo: number, by: string, article: number][]

const demoOf = (kind: () => BillKind, side: Side, demo: Demo) => (world: World) =>
  demo.map(([status, stockId, daysAgo, userCode, article]) => {
    const bill = demoBill(world, kind(), {
      daysAgo,
      userCode,
      goods: [
        [article, 3],
        [article + 2, 1],
      ],
      header: {
        [kind().status]: status,
        [`${side}OuId`]: ouOfStock(world, stockId),
        [`${side}StockId`]: stockId,
        remark: side === 'out' ? '样衣送检' : '盘盈找回',
      },
    })
    return Object.assign(bill, {
      billDate: bill.createdTime,
      ...(status === 4 && kind().moves && { moved: { status: kind().moves!(bill, world) } }),
    })
  })

/** An application moves nothing. `made` is the kind of its receipts. */
const application = (side: Side, names: Names, made: () => BillKind, demo: Demo): BillKind => {
  const kind: BillKind = {
    ...names,
    waitsFor: `${side}StockId`,
    status: 'status',
    header: headers[side],
    lines: lines('qty'),
    check: check(side),
    whose: (bill) => ({ stockId: stockOf(bill, side) }),
    lists: { create: 'reqDtlCreateDtoList', update: 'reqDtlUpdateDtoList', remove: 'reqDtlDeleteDtoList' },
    isReady: (bill) => checkQuantity(bill.lines, 'qty'),
    mayReturn(bill, world) {
      if (billsMadeFrom(world, made(), bill.billCode).length) refuse('单据已流转，不能反审核')
    },
    demo: demoOf(() => kind, side, demo),
  }
  return kind
}

const receipt = (side: Side, names: Names, lists: BillKind['lists'], source: () => BillKind, demo: Demo): BillKind => {
  const countedFields = { qty: `${side}Qty`, codes: 'codes', batchOf: (line: Fields) => line.batchNo }
  const kind: BillKind = {
    ...names,
    statementType: 4,
    waitsFor: `${side}StockId`,
    status: 'status',
    header: headers[side],
    lines: lines(countedFields.qty),
    lists,
    source,
    check: check(side),
    whose: (bill) => ({ stockId: stockOf(bill, side) }),
    checkLines(bill, world) {
      if (bill.sBillNo) checkAgainstSource(world, bill, billWithCode(world, source(), bill.sBillNo), kind)
    },
    isReady(bill, world) {
      checkDetails(bill.lines, world, countedFields)
      kind.checkLines!(bill, world)
    },
    moves: (bill) => movesOf(bill.lines, stockOf(bill, side), side === 'out' ? -1 : 1, countedFields),
    demo: demoOf(() => kind, side, demo),
  }
  return kind
}

export const otherOutReq: BillKind = application(
  'out',
  { file: 'otherOutReq', prefix: 'QCS', pageKey: 'otherOutOfStockApply', name: '其它出库申请单', billType: 18 },
  () => otherOut,
  [
    [4, 21, 2, 'manager', 3],
    [4, 20, 2, 'office', 11],
    [1, 21, 1, 'manager', 6],
    [0, 20, 0, 'office', 9],
  ],
)
export const otherInReq: BillKind = application(
  'in',
  { file: 'otherInReq', prefix: 'QRS', pageKey: 'otherApplication', name: '其它入库申请单', billType: 16 },
  () => otherIn,
  [
    [4, 21, 2, 'manager', 4],
    [4, 20, 2, 'office', 12],
    [3, 21, 1, 'manager', 7],
    [0, 20, 0, 'office', 10],
  ],
)
export const otherOut = receipt(
  'out',
  { file: 'otherOut', prefix: 'QC', pageKey: 'otherOuthousingReceipts', name: '其它出库单', billType: 19 },
  {
    create: 'dtlCreateDtoList',
    update: 'dtlUpdateDtoList',
    remove: 'dtlDeleteDtoList',
    addCodes: 'uniqueCreateList',
    removeCodes: 'uniqueDeleteDtoList',
  },
  () => otherOutReq,
  [
    [4, 21, 3, 'office', 2],
    [1, 20, 1, 'office', 5],
    [0, 21, 0, 'manager', 8],
  ],
)
export const otherIn = receipt(
  'in',
  { file: 'otherIn', prefix: 'QR', pageKey: 'otherWarehousingReceipts', name: '其它入库单', billType: 17 },
  {
    create: 'invOtherInDtls',
    update: 'invOtherInDtlUpdate',
    remove: 'invOtherInDtlDelete',
    addCodes: 'invOtherInUniques',
    removeCodes: 'uniqueDeleteDtoList',
  },
  () => otherInReq,
  [
    [4, 21, 3, 'office', 2],
    [1, 20, 1, 'office', 5],
    [0, 21, 0, 'manager', 8],
  ],
)

export const otherKinds = [otherOutReq, otherOut, otherInReq, otherIn]
