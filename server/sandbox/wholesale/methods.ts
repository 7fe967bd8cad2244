import { billsOf } from '../engine/bills'
import { ownBill, ownBills } from '../engine/ownership'
import { statusNames, type Bill, type BillKind, type Line } from '../engine/kind'
import { codesOf, idsOf, rowsOf } from '../engine/lines'
import { among, fitting, from, like, newestFirst, pageOf, until, usualRules } from '../engine/list'
import { reviewOf } from '../engine/review'
import { mustHave } from '../engine/rights'
import { deleteOf, mustBeOpenToChange, save } from '../engine/save'
import { goodsOf, total } from '../engine/views'
import { anyCase, type Fields, type Method, type Request } from '../service'
import { currencies } from '../till/tills'
import type { World } from '../world'
import { gone, inbound, order, outbound, saleKinds, saleReturn, shipment } from './kinds'
import { addOpen, makeBillOf } from './making'
import { openQtyFor, takenBy, type SaleKind } from './progress'

const amounts = [
  'orgTaxSettlementAmount',
  'orgSettlementAmount',
  'orgTaxAmount',
  'taxSettlementAmount',
  'settlementAmount',
  'taxAmount',
]
/** A change order has no amounts of its own, because its lines show the prices of their orders. */
const totalsOf = (bill: Bill, { header, lines: { qty } }: BillKind) =>
  Object.fromEntries(
    [qty, 'qty', ...('currencyId' in header ? amounts : [])].map((field) => [
      field,
      total(bill.lines, field === 'qty' ? qty : field),
    ]),
  )

/** The progress of the goods, which the lines themselves don't store. */
function progress(world: World, kind: SaleKind): (bill: Bill, line: Line) => Fields {
  const source = kind.source?.()
  const openQtyOfSource = (bill: Bill, line: Line) => {
    const sourceBill = source && billsOf(world, source).find(({ billCode }) => billCode === line.sbillNo)
    const sourceLine = sourceBill?.lines.find(({ seq }) => seq === Number(line.sbillSeq))
    return sourceLine ? openQtyFor(world, kind, bill.id)(sourceBill!, sourceLine) : undefined
  }
  if (kind === order) {
    const [shippedQtyOf, goneQtyOf] = [takenBy(world, shipment), gone(world)]
    return (bill, line) => {
      const deliveryQty = shippedQtyOf(bill.billCode, line.seq)
      return {
        deliveryQty,
        outQty: goneQtyOf(bill.billCode, line.seq),
        surplusQty: line.qty - line.cancelQty - deliveryQty,
      }
    }
  }
  if (kind === saleReturn) {
    const receivedQtyOf = takenBy(world, inbound)
    return (bill, line) => ({
      surplusQty: line.qty - receivedQtyOf(bill.billCode, line.seq),
      canDeliveryQty: openQtyOfSource(bill, line),
    })
  }
  if (kind !== shipment) return (bill, line) => ({ canDeliveryQty: openQtyOfSource(bill, line) })
  const outQtyOf = takenBy(world, outbound)
  return (bill, line) => {
    const ordered = billsOf(world, order)
      .find(({ billCode }) => billCode === line.sbillNo)
      ?.lines.find(({ seq }) => seq === Number(line.sbillSeq))
    const outQty = outQtyOf(bill.billCode, line.seq)
    return { qty: ordered?.qty ?? line.deliveryQty, outQty, canDeliveryQty: line.deliveryQty - outQty }
  }
}

/** For an order: 1 nothing, 2 a part, 3 everything has left. For other kinds: 1 open, 2 another bill was made from it. */
function businessStatus(world: World, kind: SaleKind, bill: Bill) {
  if (kind === order) {
    const left = gone(world)
    const isGone = (line: Line) => left(bill.billCode, line.seq) >= line.qty - line.cancelQty
    return bill.lines.some((line) => left(bill.billCode, line.seq)) ? (bill.lines.every(isGone) ? 3 : 2) : 1
  }
  const followers = Object.values(saleKinds).filter((made) => made.source?.() === kind)
  const isMade = followers.some((made) => bill.lines.some((line) => takenBy(world, made)(bill.billCode, line.seq)))
  return isMade || (!followers.length && bill.status === 4) ? 2 : 1
}

export const rowOf = (world: World, kind: SaleKind, bill: Bill) => {
  const { lines, moved: _moved, ...header } = bill
  const { currencyName } = currencies.find(({ id }) => id === Number(header.currencyId)) ?? {}
  return {
    ...header,
    currencyName,
    ...totalsOf(bill, kind),
    hasDtl: lines.length > 0,
    statusName: statusNames[bill.status],
    businessStatus: businessStatus(world, kind, bill),
  }
}

export function lineOf(world: World, kind: SaleKind, bill: Bill) {
  const progressOf = progress(world, kind)
  return (line: Line) => {
    const goods = goodsOf(world, line)
    return {
      ...goods,
      productSpec: goods.specName,
      ...line,
      ...progressOf(bill, line),
      [kind.lines.codes]: codesOf(line, kind.lines),
    }
  }
}

/** New and changed lines are sent in one list; those without an id are new. */
function saveOf(kind: SaleKind, listName: string): Method {
  return (request) => {
    const rows = rowsOf(request.input[listName])
    const input = anyCase({
      ...(request.body as Fields),
      linesToCreate: rows.filter((row) => !Number(row.id)),
      linesToUpdate: rows.filter((row) => Number(row.id)),
    })
    return save({ ...request, input }, kind)
  }
}

const picksOf = (request: Pick<Request, 'user' | 'world'>, source: BillKind, billIds: number[], lineIds: number[]) =>
  ownBills(request, source).flatMap((bill) =>
    bill.lines.filter((line) => billIds.includes(bill.id) || lineIds.includes(line.id)).map((line) => ({ bill, line })),
  )

interface Names {
  /** The request's list of lines. */
  lines: string
  /** The names of the calls for a bill's lines, all or some SKUs, and of the field for the bill's id. */
  query: string
  bySku?: string
  id: string
  /** The fields for the sources of a new bill. */
  sources?: [bills: string, lines: string]
}

/** The calls that all kinds share. */
export function saleMethods(kind: SaleKind, { lines, query, bySku, id, sources }: Names): Record<string, Method> {
  const find = (request: Request, field = 'id') => ownBill(request, kind, request.input[field])
  const write = saveOf(kind, lines)
  return {
    GetList(request) {
      const { input, world } = request
      // A list request with another route name finds nothing, even when it looks for a save that got no answer.
      const all = kind.listedAs && input.routeName !== kind.listedAs ? [] : ownBills(request, kind)
      const byStatus = (bill: Bill, wanted: unknown) => {
        const statuses = [wanted].flat().map(Number)
        return statuses.includes(kind.pageKey === 'saleSoChange' ? bill.status : businessStatus(world, kind, bill))
      }
      const matchingBills = fitting(all, input, {
        ...usualRules(world),
        ids: among('id'),
        status: among('status'),
        businessStatus: byStatus,
        saleOuId: among('saleOuId'),
        stockOuId: among('stockOuId'),
        customerId: among('customerId'),
        stockId: among('stockId'),
        saleTypeId: among('saleTypeId'),
        billDateStart: from('createdTime'),
        billDateEnd: until('createdTime'),
        checkTimeStart: from('auditTime'),
        checkTimeEnd: until('auditTime'),
        deliveryDateStart: from('deliveryDate'),
        deliveryDateEnd: until('deliveryDate'),
        dnDateStart: from('dnDate'),
        dnDateEnd: until('dnDate'),
        returnDateStart: from('returnDate'),
        returnDateEnd: until('returnDate'),
      })
      return { pagedResultDtoList: pageOf(newestFirst(matchingBills), input, (bill) => rowOf(world, kind, bill)) }
    },
    Get: (request) => rowOf(request.world, kind, find(request)),
    [query](request) {
      const bill = find(request, id)
      const matchesGoods = like('barcode', 'skuCode', 'productCode', 'productName')
      const fits = (line: Line) =>
        !request.input.productCodeOrName || matchesGoods(goodsOf(request.world, line), request.input.productCodeOrName)
      return {
        pagedResultDtoList: pageOf(bill.lines.filter(fits), request.input, lineOf(request.world, kind, bill)),
        totalDto: totalsOf(bill, kind),
      }
    },
    ...(bySku && {
      [bySku]: (request) => {
        const skuIds = idsOf(request.input.skuIds)
        return find(request, id)
          .lines.filter((line) => skuIds.includes(line.skuId))
          .map(lineOf(request.world, kind, find(request, id)))
      },
    }),
    Create: write,
    Update: write,
    Delete: deleteOf(kind),
    ...reviewOf(kind),
    ...(sources && {
      CreateBySelect({ input, user, world }) {
        mustHave(user, kind.pageKey, 'Create')
        const picks = picksOf({ user, world }, kind.source!(), idsOf(input[sources[0]]), idsOf(input[sources[1]]))
        return makeBillOf(world, user, kind, picks)
      },
    }),
  }
}

/** Makes a bill of another kind from all that is left of this one. */
export const circulation =
  (targetKind: SaleKind, idOf = (input: Fields) => input.id): Method =>
  ({ input, user, world }) => {
    const source = targetKind.source!()
    mustHave(user, source.pageKey, 'Circulation')
    const picks = picksOf({ user, world }, source, [Number(idOf(input))], [])
    return makeBillOf(world, user, targetKind, picks)
  }

/** Adds lines of the source to a saved bill. */
export const additionTo =
  (kind: SaleKind, lineIds: string): Method =>
  ({ input, user, world }) => {
    mustHave(user, kind.pageKey, 'Update')
    const bill = ownBill({ user, world }, kind, input.id)
    mustBeOpenToChange(bill, kind)
    addOpen(world, user, bill, kind, picksOf({ user, world }, kind.source!(), [], idsOf(input[lineIds])))
    return { id: bill.id }
  }

/** The ids of the bills at the end of a chain of kinds that belong to the first one, up or down. */
export const joined =
  (...chain: SaleKind[]): Method =>
  ({ input, user, world }) => {
    let codes = [String(input.billCode)]
    for (const [index, kind] of chain.slice(1).entries()) {
      const previousKind = chain[index]
      const isDown = kind.source?.() === previousKind
      const nextBills = isDown
        ? billsOf(world, kind).filter((bill) => bill.lines.some((line) => codes.includes(line.sbillNo)))
        : billsOf(world, kind).filter((bill) =>
            billsOf(world, previousKind).some(
              (later) => codes.includes(later.billCode) && later.lines.some((line) => line.sbillNo === bill.billCode),
            ),
          )
      codes = nextBills.map((bill) => bill.billCode)
    }
    const lastKind = chain[chain.length - 1]
    return ownBills({ user, world }, lastKind)
      .filter((bill) => codes.includes(bill.billCode))
      .map((bill) => bill.id)
  }
