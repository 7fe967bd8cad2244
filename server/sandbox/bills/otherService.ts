import { statusNames, type Bill, type BillKind, type Line } from '../engine/kind'
import { codesOf } from '../engine/lines'
import { among, fitting, from, inEffect, like, newestFirst, pageOf, until, usualRules } from '../engine/list'
import { ownBill, ownBills } from '../engine/own'
import { reviewOf } from '../engine/review'
import { mustHave } from '../engine/rights'
import { changeOpen, deleteOf, saveOf } from '../engine/save'
import { shortages } from '../engine/shortages'
import { goodsOf, linePage, money, stockName, total } from '../engine/views'
import { paged, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { companyName } from '../world/organisations'
import { billWithCode, openGoods, progressOf, takeOpen } from './progress'
import { sideRules } from './sides'
import { addBill } from './sources'

/** What a receipt copies from its application, whose kind has the number `type`. */
export const receiptOf = ({ kind, type }: { kind: BillKind; type: number }, from: Bill): Partial<Bill> => ({
  ...Object.fromEntries(
    Object.keys(kind.header)
      .filter((name) => from[name] !== undefined)
      .map((name) => [name, from[name]]),
  ),
  billDate: new Date().toISOString(),
  sBillNo: from.billCode,
  sBillTypeid: type,
})

interface OtherService {
  kind: BillKind
  side: 'out' | 'in'
  /** For receipts: the kind of bill that they are made from, and the number of that kind. */
  source?: { kind: BillKind; type: number }
  /** For applications: the kind of bill that is made from them. */
  made?: { kind: BillKind; type: number }
  templates: unknown
}

/** The calls that applications and receipts of either direction have in common. */
export function otherMethods({ kind, side, source, made, templates }: OtherService) {
  const { qty } = kind.lines
  const place = { ou: `${side}OuId`, stock: `${side}StockId` }

  const amounts = (world: World, line: Line) => {
    const payPrice = money(goodsOf(world, line).retailPrice * (line.discount || 1))
    return { payPrice, payamount: money(payPrice * line[qty]) }
  }
  /** 1 nothing, 2 a part, 3 everything was taken. A receipt is either open or done. */
  function progress(world: World, bill: Bill) {
    if (!made) return bill.status === 4 ? 3 : 1
    const rows = progressOf(world, bill, made.kind)
    if (!rows.some((row) => row.outQty)) return 1
    return rows.some((row) => row.outQty < row.reqQty) ? 2 : 3
  }
  const totals = (world: World, bill: Bill) => ({
    qty: total(bill.lines, qty),
    payamount: total(
      bill.lines.map((line) => amounts(world, line)),
      'payamount',
    ),
  })
  function row(world: World, bill: Bill) {
    const { lines, moved: _moved, ...header } = bill
    return {
      ...header,
      ...totals(world, bill),
      // A receipt of incoming goods doesn't have this field.
      ...((side === 'out' || made) && { hasDtl: lines.length > 0 }),
      statusName: statusNames[bill.status],
      [`${side}Status`]: progress(world, bill),
      [`${side}OuName`]: companyName(bill[place.ou]),
      ...(side === 'in' && { inOuIdName: companyName(bill[place.ou]) }),
      [`${side}StockName`]: stockName(world, bill[place.stock]),
    }
  }
  const line = (world: World, bill: Bill) => {
    const taken = made && progressOf(world, bill, made.kind)
    return (each: Line) => ({
      ...goodsOf(world, each),
      ...each,
      ...amounts(world, each),
      otheOutUniques: codesOf(each, kind.lines),
      otherInUniques: codesOf(each, kind.lines),
      ...(taken && { [`${side}Qty`]: taken.find((other) => other.skuId === each.skuId)?.outQty ?? 0 }),
    })
  }
  const bill = (request: Request) => ownBill(request, kind, request.input.id)
  const change = (request: Request, edit: (copy: Bill) => void) => void changeOpen(request, kind, bill(request), edit)
  const save = saveOf(kind)

  const methods = {
    QueryDataPage(request) {
      const { input, world } = request
      const isMine =
        (id: unknown): ((each: Bill) => boolean) =>
        (each) =>
          [id].flat().map(Number).includes(progress(world, each))
      // Here 0 means unsent bills, and only "" means all.
      const wanted = [input.status ?? '']
        .flat()
        .filter((status) => status !== '')
        .map(Number)
      const inStatus = inEffect(ownBills(request, kind), input).filter(
        (each) => !wanted.length || wanted.includes(each.status),
      )
      const usual = usualRules(world)
      const found = fitting(inStatus, input, {
        ...usual,
        businessStatus: (each, asked) => isMine(asked)(each),
        outOuId: among(place.ou),
        inOuId: among(place.ou),
        ouIds: among(place.ou),
        outStockId: among(place.stock),
        inStockId: among(place.stock),
        stockIds: among(place.stock),
        customersupplierId: sideRules(world).customersupplierId,
        sBillNo: like('sBillNo'),
        prodectMessge: usual.productOrSku,
        checkTimeStart: from('auditTime'),
        checkTimeEnd: until('auditTime'),
        checkDateStart: from('auditTime'),
        checkDateEnd: until('auditTime'),
        billTimeStart: from('billDate'),
        billTimeEnd: until('billDate'),
        createeDateStart: from('createdTime'),
        createeDateEnd: until('createdTime'),
        isSource: (each) => each.status === 4 && progress(world, each) < 3,
      })
      return { pagedResultDtoList: pageOf(newestFirst(found), input, (each) => row(world, each)) }
    },
    Get: (request) => row(request.world, bill(request)),
    Paging(request) {
      const found = bill(request)
      const sums = totals(request.world, found)
      const { totalDto, ...page } = linePage(
        request.world,
        found.lines,
        request.input,
        line(request.world, found),
        sums,
      )
      // A receipt of outgoing goods has the sums beside its page, other bills in `totalDto`.
      return side === 'out' && !made ? { ...page, ...sums } : { ...page, totalDto }
    },
    GetForPrint: (request) => bill(request).lines.map(line(request.world, bill(request))),
    Create: save,
    Update: save,
    Delete: deleteOf(kind),
    ...reviewOf(kind),
    CheckStock: ({ input, user, world }) =>
      shortages({ user, world }, kind, input.id, {
        stockId: input.outStockId,
        create: input.dtlCreateDtoList,
        update: input.dtlUpdateDtoList,
        remove: input.dtlDeleteDtoList,
      }),
    QueryUniqueDtllist(request) {
      const { input, world } = request
      const own = ownBill(request, kind, input.otherInId).lines.filter((each) =>
        Object.values(goodsOf(world, each)).includes(input.condition),
      )
      return paged(
        own.flatMap((each) => codesOf(each, kind.lines)),
        input,
      )
    },
    RemovalsQty: (request) =>
      change(request, ({ lines }) => {
        for (const each of lines) Object.assign(each, { [qty]: 0, codes: [] })
      }),
    UpdateQtyByReq: (request) =>
      change(request, (found) => {
        if (!source || !found.sBillNo) refuse('单据没有来源单')
        takeOpen(request.world, found, billWithCode(request.world, source.kind, found.sBillNo), kind)
      }),
    /** Makes a receipt of what is still open. */
    Circulation(request) {
      const { user, world } = request
      mustHave(user, kind.pageKey, 'Circulation')
      const from = bill(request)
      const { id, billCode } = addBill(
        world,
        user,
        made!.kind,
        receiptOf(made!, from),
        openGoods(world, from, made!.kind),
      )
      return { id, billCode }
    },
    Print: () => templates,
  } satisfies Record<string, Method>
  return methods as typeof methods & Fields
}
