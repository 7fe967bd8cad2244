import type { Bill, BillKind, Code, Line } from '../engine/kind'
import { conditionsOf } from '../masterData/goodsConditions'
import { movedBy } from '../engine/movedBy'
import { parameters } from '../engine/parameters'
import { stock } from '../engine/stock'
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
  isReady(bill) {
    const last = bill.submissions?.at(-1)
    if (last && last.taken.length < last.pages) refuse('盘点数据尚未提交完整，请先完成提交')
    if (bill.secondCountEnabled && bill.firstCheckStatus && bill.firstCheckStatus !== 3 && !bill.isRecounted)
      refuse(
        bill.zoning
          ? '此单需要复盘：请反送审，各设备把分区清零，再盘一次，用“覆盖”提交后送审'
          : '此单需要复盘：请反送审，加载商品，从 0 开始再盘一次，提交后送审',
      )
  },
  moves: corrections,
  // Corrections count from the time of the count: a second count of the same time then finds no difference.
  movesAt: countedAt,
  after(bill, world) {
    if (bill.firstCheckStatus !== 4) return stock(world).forgetCount(bill.billCode)
    const goods = bill.lines.map(({ skuId, batchNo }) => ({ stockId: Number(bill.stockId), skuId, batchNo }))
    stock(world).count(goods, { by: movedBy(world, stockcount, bill), at: countedAt(bill) })
  },
  demo: demoCounts,
}

function countedAt({ invTime }: Bill) {
  return Date.parse(invTime) || undefined
}

/** The book quantity at the order's time, before the order corrected it. */
export const bookQty = (world: World, bill: Bill, { skuId, batchNo }: Pick<Line, 'skuId' | 'batchNo'>) =>
  stock(world).qty(Number(bill.stockId), skuId, {
    batchNo,
    at: countedAt(bill) ?? Date.now(),
    besides: bill.billCode,
  })

/** 1 not begun, 2 under way, 3 done. */
export const countStatus = ({ firstCheckStatus, lines }: Bill) =>
  ![0, 3].includes(firstCheckStatus) ? 3 : lines.some((line) => line.firstQty) ? 2 : 1

/** The moves that correct the stock to what was counted. Later sales stay sold. */
function corrections(bill: Bill, world: World): Move[] {
  const counted = new Map<string, Move>()
  for (const line of bill.lines) {
    const key = `${line.skuId}/${line.batchNo}`
    const move = counted.get(key) ?? {
      stockId: Number(bill.stockId),
      skuId: line.skuId,
      batchNo: line.batchNo,
      qty: 0,
      codes: [],
    }
    const codes = (line.codes ?? []).map((code: Code) => code.productUniqueCode)
    counted.set(key, { ...move, qty: move.qty + line.firstQty, codes: [...move.codes, ...codes] })
  }
  return [...counted.values()].flatMap((move) => {
    const difference = { ...move, qty: move.qty - bookQty(world, bill, move), codes: [] as string[] }
    if (!catalogue(world).sku(move.skuId).uniqueMgt || move.codes.length !== move.qty)
      return difference.qty ? [difference] : []
    const known = stock(world).codesAt(move.stockId, move.skuId, countedAt(bill))
    const now = stock(world).codesAt(move.stockId, move.skuId)
    const isInStock = (code: string) =>
      goods(world).uniqueCodes.some((piece) => piece.productUniqueCode === code && piece.inventoryStatus === 2)
    // Pieces that came or left since the count were booked by their own bills.
    const found = move.codes.filter((code) => !known.has(code) && !isInStock(code))
    const missing = [...known].filter((code) => !move.codes.includes(code) && now.has(code))
    return [
      { ...move, qty: found.length, codes: found },
      { ...move, qty: -missing.length, codes: missing },
    ].filter((part) => part.qty)
  })
}

/** All goods that the order covers, not counted yet. */
export function allGoods(world: World, bill: Bill) {
  const fits = conditionsOf(Number(bill.scopeId) === 2 ? bill.productFilterJson : '')
  const isOpen = (book: number) =>
    book > 0 ? bill.countPositiveEnabled : book < 0 ? bill.countNegativeEnabled : bill.countZeroEnabled
  const skus = catalogue(world).skus.filter(
    (sku) =>
      fits(sku) &&
      !sku.serviceProductEnabled &&
      (sku.status || parameters(world).KC0080 === '1') &&
      (!Number(bill.brandId) || sku.brandId === Number(bill.brandId)) &&
      (!Number(bill.categoryId) || sku.categoryId === Number(bill.categoryId)),
  )
  return skus.flatMap((sku) => {
    const own = goods(world).batches.filter(
      (batch) => sku.lotMgt && batch.skuId === sku.skuId && batch.stockId === Number(bill.stockId),
    )
    const batches = sku.lotMgt ? own.map((batch) => batch.batchNo) : ['']
    return batches
      .map((batchNo) => ({ skuId: sku.skuId, batchNo }))
      .filter((line) => isOpen(bookQty(world, bill, line)))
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
  return demo.map(([firstCheckStatus, stockId, daysAgo, by], index) => {
    const bill = demoBill(world, stockcount, {
      daysAgo,
      by,
      header: { firstCheckStatus, stockId },
      goods: [
        [index, 3],
        [index + 8, 2],
        [index + 20, 5],
      ],
    })
    return Object.assign(bill, {
      billDate: bill.createdTime,
      invTime: bill.createdTime,
      firstCountDate: bill.createdTime,
      firstCounter: bill.createdBy,
      scopeId: 3,
      scopeName: '实盘商品',
      // As the app saves them for this scope: no goods are listed that nobody finds.
      countPositiveEnabled: false,
      countZeroEnabled: false,
      countNegativeEnabled: false,
    })
  })
}
