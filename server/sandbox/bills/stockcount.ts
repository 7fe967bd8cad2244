import { billsOf } from '../engine/bills'
import { hasBatches, needsCodes } from '../engine/codes'
import type { Bill, BillKind, Code, Line } from '../engine/kind'
import { conditionsOf } from '../masterData/goodsConditions'
import { movedBy } from '../engine/movedBy'
import { parameters } from '../engine/parameters'
import { isExpected, isInStock, stock } from '../engine/stock'
import type { Move } from '../engine/moves'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { stocks } from '../world/stocks'
import { demoBill } from './demo'

/** A stocktaking order. Its header is saved like any other; its lines come page by page. */
export const stockcount: BillKind = {
  file: 'stockcount',
  prefix: 'PD',
  pageKey: 'stocktakingOrder',
  name: '盘点单',
  billType: 20,
  status: 'firstCheckStatus',
  header: {
    ouId: '',
    stockId: '',
    deptId: '',
    manualCode: '',
    planBillCode: '',
    billDate: '',
    invTime: '',
    stockcountTypeId: 1,
    stockcountTypeName: '店铺自盘',
    firstCounter: '',
    firstCountDate: '',
    secondCounter: '',
    secondCountDate: '',
    brandId: '',
    categoryId: '',
    secondCountEnabled: false,
    zoning: false,
    countPositiveEnabled: true,
    countZeroEnabled: true,
    countNegativeEnabled: true,
    remark: '',
    countStatus: 1,
    scopeId: '',
    scopeName: '',
    productFilterJson: '',
    productFilterDescription: '',
  },
  lines: { qty: 'firstQty', batch: 'batchNo', codes: 'codes', fields: { locationCode: '' } },
  lists: { create: 'dtlCreateDtoList', update: 'dtlUpdateDtoList', remove: 'dtlDeleteDtoList' },
  whose: ({ stockId }) => ({ stockId }),
  check(bill, world) {
    if (!Number(bill.ouId)) refuse('请选择业务组织!')
    if (!stocks(world).some((stock) => stock.id === Number(bill.stockId))) refuse('请选择仓库!')
  },
  isReady(bill, world) {
    for (const { skuId, batchNo, firstQty } of bill.lines) {
      if (hasBatches(world, skuId) && firstQty && !batchNo)
        refuse(`条码 ${catalogue(world).sku(skuId).barcode} 启用了批次，请选择批次`)
    }
    const lastSubmission = bill.submissions?.at(-1)
    if (lastSubmission && lastSubmission.taken.length < lastSubmission.pages)
      refuse('盘点数据尚未提交完整，请先完成提交')
    if (bill.secondCountEnabled && bill.firstCheckStatus && bill.firstCheckStatus !== 3 && !bill.isRecounted)
      refuse(
        bill.zoning
          ? '此单需要复盘：请反送审，各设备把分区清零，再盘一次，用“覆盖”提交后送审'
          : '此单需要复盘：请反送审，加载商品，从 0 开始再盘一次，提交后送审',
      )
  },
  moves: corrections,
  // Corrections are booked at the time of the count, so a second count of the same time finds no difference.
  movesAt: countedAt,
  afterStatusChange(bill, world) {
    if (bill.firstCheckStatus !== 4) return stock(world).forgetCount(bill.billCode)
    // Without a fixed time, the order's difference would change with each later sale.
    bill.invTime ||= new Date(countedAt(bill) ?? Date.now()).toISOString()
    const goods = bill.lines.map(({ skuId, batchNo }) => ({ stockId: Number(bill.stockId), skuId, batchNo }))
    stock(world).count(goods, { by: movedBy(world, stockcount, bill), at: countedAt(bill) })
  },
  demo: demoCounts,
}

/** An order without a time of its own was counted when its last pieces were submitted. */
function countedAt({ invTime, modifiedTime }: Bill) {
  return Date.parse(invTime || modifiedTime) || undefined
}

/** The book quantity at the order's time, without the corrections of the order itself. */
export const bookQty = (world: World, bill: Bill, { skuId, batchNo }: Pick<Line, 'skuId' | 'batchNo'>) =>
  stock(world).qty(Number(bill.stockId), skuId, {
    batchNo,
    at: countedAt(bill) ?? Date.now(),
    besides: bill.billCode,
  })

/** 1 not begun, 2 under way, 3 done. */
export const countStatus = ({ firstCheckStatus, lines }: Bill) =>
  ![0, 3].includes(firstCheckStatus) ? 3 : lines.some((line) => line.firstQty) ? 2 : 1

/**
 * The moves that bring a counted piece into this warehouse. None are needed if a bill has moved the piece since the
 * count, if a later count has found it, or if a receipt that isn't booked yet will bring it. If another warehouse has
 * the piece on its books, it is removed there.
 */
function movesForPiece(world: World, bill: Bill, code: string): Pick<Move, 'stockId' | 'qty'>[] {
  const countTime = countedAt(bill) ?? Date.now()
  const ownStockId = Number(bill.stockId)
  const piece = goods(world).uniqueCodes.find((other) => other.productUniqueCode === code)
  const hasMoved = stock(world).journal.some(
    ({ time, by, codes }) => time > countTime && by.kind !== stockcount.pageKey && codes.includes(code),
  )
  const isCountedLater = billsOf(world, stockcount).some(
    (other) =>
      other.firstCheckStatus === 4 &&
      (countedAt(other) ?? 0) > countTime &&
      other.lines.some(({ codes }) => codes.some(({ productUniqueCode }: Code) => productUniqueCode === code)),
  )
  if (hasMoved || isCountedLater || (piece && isExpected(piece))) return []
  const elsewhere = piece && isInStock(piece) ? [{ stockId: piece.stockId, qty: -1 }] : []
  return [...elsewhere, { stockId: ownStockId, qty: 1 }]
}

/** The moves that correct the stock to what was counted. Sales after the count remain booked. */
function corrections(bill: Bill, world: World): Move[] {
  const countsByBatch = new Map<string, Move>()
  for (const line of bill.lines) {
    const key = `${line.skuId}/${line.batchNo}`
    const move = countsByBatch.get(key) ?? {
      stockId: Number(bill.stockId),
      skuId: line.skuId,
      batchNo: line.batchNo,
      qty: 0,
      codes: [],
    }
    const codes = (line.codes ?? []).map((code: Code) => code.productUniqueCode)
    countsByBatch.set(key, { ...move, qty: move.qty + line.firstQty, codes: [...move.codes, ...codes] })
  }
  return [...countsByBatch.values()].flatMap((move) => {
    const difference = { ...move, qty: move.qty - bookQty(world, bill, move), codes: [] as string[] }
    if (!needsCodes(world, move.skuId) || move.codes.length !== move.qty) return difference.qty ? [difference] : []
    const codesAtCount = stock(world).codesAt(move.stockId, move.skuId, countedAt(bill))
    const codesNow = stock(world).codesAt(move.stockId, move.skuId)
    const missingCodes = [...codesAtCount].filter((code) => !move.codes.includes(code) && codesNow.has(code))
    const foundCodes = move.codes.filter((code) => !codesAtCount.has(code))
    return combineMoves([
      ...missingCodes.map((code) => ({ ...move, qty: -1, codes: [code] })),
      ...foundCodes.flatMap((code) =>
        movesForPiece(world, bill, code).map((part) => ({ ...move, ...part, codes: [code] })),
      ),
    ])
  })
}

/** Combines moves into one for each warehouse and direction. */
function combineMoves(moves: Move[]) {
  const sums = new Map<string, Move>()
  for (const move of moves) {
    const key = `${move.stockId}/${Math.sign(move.qty)}`
    const { qty = 0, codes = [] } = sums.get(key) ?? {}
    sums.set(key, { ...move, qty: qty + move.qty, codes: [...codes, ...move.codes] })
  }
  return [...sums.values()]
}

/** All goods that the order covers, not counted yet. */
export function allGoods(world: World, bill: Bill) {
  const matchesFilter = conditionsOf(Number(bill.scopeId) === 2 ? bill.productFilterJson : '')
  const isIncluded = (bookedQty: number) =>
    bookedQty > 0 ? bill.countPositiveEnabled : bookedQty < 0 ? bill.countNegativeEnabled : bill.countZeroEnabled
  const skus = catalogue(world).skus.filter(
    (sku) =>
      matchesFilter(sku) &&
      !sku.serviceProductEnabled &&
      (sku.status || parameters(world).KC0080 === '1') &&
      (!Number(bill.brandId) || sku.brandId === Number(bill.brandId)) &&
      (!Number(bill.categoryId) || sku.categoryId === Number(bill.categoryId)),
  )
  return skus.flatMap((sku) => {
    const skuBatches = goods(world).batches.filter(
      (batch) => batch.skuId === sku.skuId && batch.stockId === Number(bill.stockId),
    )
    const batches = hasBatches(world, sku.skuId) ? skuBatches.map((batch) => batch.batchNo) : ['']
    return batches
      .map((batchNo) => ({ skuId: sku.skuId, batchNo }))
      .filter((line) => isIncluded(bookQty(world, bill, line)))
  })
}

const demo: [status: number, stockId: number, daysAgo: number, by: string][] = [
  [5, 21, 5, 'manager'],
  [4, 21, 4, 'manager'],
  [3, 22, 3, 'area'],
  [2, 20, 2, 'office'],
  [1, 21, 1, 'manager'],
  [0, 21, 0, 'manager'],
]

function demoCounts(world: World): Bill[] {
  return demo.map(([firstCheckStatus, stockId, daysAgo, userCode], index) => {
    const bill = demoBill(world, stockcount, {
      daysAgo,
      userCode,
      header: { firstCheckStatus, stockId },
      goods: [
        [index, 3],
        [index + 8, 2],
        [index + 20, 5],
      ],
    })
    return Object.assign(bill, {
      billDate: bill.createdTime,
      // Goods that arrive before the count begins are counted, too.
      invTime: daysAgo ? bill.createdTime : '',
      firstCountDate: bill.createdTime,
      firstCounter: bill.createdBy,
      scopeId: 3,
      scopeName: '实盘商品',
      // The app sends these values for this scope. Goods that nobody finds are not listed.
      countPositiveEnabled: false,
      countZeroEnabled: false,
      countNegativeEnabled: false,
    })
  })
}
