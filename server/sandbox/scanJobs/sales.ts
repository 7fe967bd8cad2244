import { owns, ownBills } from '../engine/ownership'
import { next } from '../engine/bills'
import type { Bill, BillKind, Line } from '../engine/kind'
import { changeLines } from '../engine/lines'
import { among, fitting, from, like, newestFirst, pageOf, until } from '../engine/list'
import { stockName } from '../engine/views'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { draftOf, picksOf } from '../wholesale/making'
import { rowOf } from '../wholesale/methods'
import { numberLines, recalculateForQty } from '../wholesale/prices'
import { openQtyFor, type SaleKind } from '../wholesale/progress'
import { book } from './booking'
import { scanPage, without, type Counted, type Pieces } from './counted'

/** The pieces of a bill that bills made from it haven't taken yet. */
export function openPieces(world: World, bill: Bill, made: SaleKind): Pieces[] {
  const open = openQtyFor(world, made)
  return bill.lines.map((line) => ({ skuId: line.skuId, batchNo: line.batchNo, qty: Math.max(open(bill, line), 0) }))
}

export const sum = (pieces: Pieces[]) => pieces.reduce((total, { qty }) => total + qty, 0)

/** Bills with open pieces. `idField` is the field for their id. */
export function sources(request: Request, kind: BillKind, idField: string, openQtyOf: (bill: Bill) => number) {
  const { input, world } = request
  // Customers may see their bills, but not pick goods for them.
  const own = owns(request, { isChains: true }) ? ownBills(request, kind) : []
  const bills = own.filter((bill) => bill.status === 4 && openQtyOf(bill) > 0)
  const found = fitting(bills, input, {
    billCode: like('billCode'),
    outStockId: among('stockId'),
    customerId: among('customerId'),
    startCheckTime: from('auditTime'),
    endCheckTime: until('auditTime'),
  })
  return {
    pagedResultDtoList: pageOf(newestFirst(found), input, (bill) => ({
      ...rowOf(world, kind, bill),
      [idField]: bill.id,
      billNo: bill.billCode,
      qty: openQtyOf(bill),
      businessStatus: 1,
      checkTime: bill.auditTime,
    })),
  }
}

/** Splits lines without a batch by the counted batches. */
function nameBatches(world: World, bill: Bill, kind: BillKind, counted: Counted[]) {
  const { qty } = kind.lines
  const linesWithBatch = bill.lines.filter(({ batchNo }) => batchNo)
  const pool = without(
    counted.filter(({ batchNo }) => batchNo),
    linesWithBatch.map((line) => ({ skuId: line.skuId, batchNo: line.batchNo, qty: line[qty] })),
  )
  bill.lines = bill.lines.flatMap((line) => {
    if (line.batchNo) return line
    const parts: Line[] = []
    let remainingQty = line[qty]
    for (const piece of [...pool.filter(({ skuId }) => skuId === line.skuId), { batchNo: '', qty: remainingQty }]) {
      const pieces = Math.min(remainingQty, piece.qty)
      remainingQty -= pieces
      piece.qty -= pieces
      if (pieces === line[qty]) return { ...line, batchNo: piece.batchNo }
      const part = { ...structuredClone(line), id: next(world, 'line', 70_001), batchNo: piece.batchNo }
      if (pieces) parts.push(recalculateForQty(world, bill, part, kind, pieces))
    }
    return parts
  })
  numberLines(bill)
}

/** The next bill with the counted pieces. They fill its lines in order, up to what the source allows. */
export function draftSale({ input, world, user }: Request, kind: SaleKind, source: Bill, counted: Counted[]) {
  const bill = draftOf(world, user, kind, picksOf(source))
  const { qty } = kind.lines
  const openLines = bill.lines.map((line) => ({ skuId: line.skuId, batchNo: line.batchNo, qty: line[qty] }))
  const remainingLines = without(openLines, counted)
  if (sum(openLines) - sum(remainingLines) < sum(counted)) refuse('数量大于来源单剩余数量，请重新打开单据核对')
  for (const [index, line] of bill.lines.entries())
    if (remainingLines[index].qty)
      recalculateForQty(world, bill, line, kind, openLines[index].qty - remainingLines[index].qty)
  bill.lines = bill.lines.filter((line) => line[qty])
  nameBatches(world, bill, kind, counted)
  changeLines(world, bill, kind.lines, {
    addCodes: counted.flatMap(({ skuId, codes }) => codes.map((productUniqueCode) => ({ skuId, productUniqueCode }))),
  })
  const stockId = Number(input.stockId) || bill.stockId
  return Object.assign(bill, {
    stockId,
    stockName: stockName(world, stockId),
    manualCode: input.manualCode ?? '',
    remark: input.remark ?? '',
  })
}

export const bookSale = (request: Request, kind: SaleKind, source: Bill, counted: Counted[]) =>
  book(request, kind, draftSale(request, kind, source, counted))

export const lines = (request: Request, source: Bill, made: SaleKind, more?: (line: Pieces) => Fields) =>
  scanPage(request.world, openPieces(request.world, source, made), request.input, more)
