import { statusNames, type Bill, type BillKind, type Line } from '../engine/kind'
import { codesOf } from '../engine/lines'
import { among, fitting, from, inEffect, like, newestFirst, pageOf, until, usualRules } from '../engine/list'
import { ownBill, ownBills } from '../engine/ownership'
import { reviewOf } from '../engine/review'
import { mustHave } from '../engine/rights'
import { changeOpen, deleteOf, saveOf } from '../engine/save'
import { shortages } from '../engine/shortages'
import { goodsOf, linePage, money, stockName, total } from '../engine/views'
import { paged, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { companyName } from '../world/organisations'
import { billWithCode, openGoods, progressOf, fillFromSource } from './progress'
import { sideRules } from './sides'
import { addBill } from './sources'

/** What a receipt copies from its application, whose kind has the number `type`. */
export const receiptOf = ({ kind, type }: { kind: BillKind; type: number }, application: Bill): Partial<Bill> => ({
  ...Object.fromEntries(
    Object.keys(kind.header)
      .filter((name) => application[name] !== undefined)
      .map((name) => [name, application[name]]),
  ),
  billDate: new Date().toISOString(),
  sBillNo: application.billCode,
  sBillTypeid: type,
})

interface OtherService {
  kind: BillKind
  side: 'out' | 'in'
  /** For receipts: the kind of bill that they are made from, and the number of that kind. */
  source?: { kind: BillKind; type: number }
  /** For applications: the kind of bill that is made from them, and the number of the application's own kind. */
  target?: { kind: BillKind; type: number }
  templates: unknown
}

/** The calls that applications and receipts of either direction have in common. */
export function otherMethods({ kind, side, source, target, templates }: OtherService) {
  const { qty } = kind.lines
  const place = { ou: `${side}OuId`, stock: `${side}StockId` }

  const amounts = (world: World, line: Line) => {
    const payPrice = money(goodsOf(world, line).retailPrice * (line.discount || 1))
    return { payPrice, payamount: money(payPrice * line[qty]) }
  }
  /** 1 nothing, 2 a part, 3 everything was taken. A receipt is either open or done. */
  function progress(world: World, bill: Bill) {
    if (!target) return bill.status === 4 ? 3 : 1
    const rows = progressOf(world, bill, target.kind)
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
  function rowOf(world: World, bill: Bill) {
    const { lines, moved: _moved, ...header } = bill
    return {
      ...header,
      ...totals(world, bill),
      // A receipt of incoming goods doesn't have this field.
      ...((side === 'out' || target) && { hasDtl: lines.length > 0 }),
      statusName: statusNames[bill.status],
      [`${side}Status`]: progress(world, bill),
      [`${side}OuName`]: companyName(bill[place.ou]),
      ...(side === 'in' && { inOuIdName: companyName(bill[place.ou]) }),
      [`${side}StockName`]: stockName(world, bill[place.stock]),
    }
  }
  const lineOf = (world: World, bill: Bill) => {
    const progressRows = target && progressOf(world, bill, target.kind)
    return (each: Line) => ({
      ...goodsOf(world, each),
      ...each,
      ...amounts(world, each),
      otheOutUniques: codesOf(each, kind.lines),
      otherInUniques: codesOf(each, kind.lines),
      ...(progressRows && { [`${side}Qty`]: progressRows.find((other) => other.skuId === each.skuId)?.outQty ?? 0 }),
    })
  }
  const billOf = (request: Request) => ownBill(request, kind, request.input.id)
  const change = (request: Request, edit: (copy: Bill) => void) => void changeOpen(request, kind, billOf(request), edit)
  const save = saveOf(kind)

  const methods = {
    QueryDataPage(request) {
      const { input, world } = request
      const hasProgress =
        (wantedProgress: unknown): ((each: Bill) => boolean) =>
        (each) =>
          [wantedProgress].flat().map(Number).includes(progress(world, each))
      // Here 0 means unsent bills, and only "" means all.
      const statuses = [input.status ?? '']
        .flat()
        .filter((status) => status !== '')
        .map(Number)
      const inStatus = inEffect(ownBills(request, kind), input).filter(
        (each) => !statuses.length || statuses.includes(each.status),
      )
      const rules = usualRules(world)
      const matchingBills = fitting(inStatus, input, {
        ...rules,
        businessStatus: (each, asked) => hasProgress(asked)(each),
        outOuId: among(place.ou),
        inOuId: among(place.ou),
        ouIds: among(place.ou),
        outStockId: among(place.stock),
        inStockId: among(place.stock),
        stockIds: among(place.stock),
        customersupplierId: sideRules(world).customersupplierId,
        sBillNo: like('sBillNo'),
        prodectMessge: rules.productOrSku,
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
      return { pagedResultDtoList: pageOf(newestFirst(matchingBills), input, (each) => rowOf(world, each)) }
    },
    Get: (request) => rowOf(request.world, billOf(request)),
    Paging(request) {
      const foundBill = billOf(request)
      const sums = totals(request.world, foundBill)
      const { totalDto, ...page } = linePage(
        request.world,
        foundBill.lines,
        request.input,
        lineOf(request.world, foundBill),
        sums,
      )
      // A receipt of outgoing goods has the sums beside its page, other bills in `totalDto`.
      return side === 'out' && !target ? { ...page, ...sums } : { ...page, totalDto }
    },
    GetForPrint: (request) => billOf(request).lines.map(lineOf(request.world, billOf(request))),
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
      const matchingLines = ownBill(request, kind, input.otherInId).lines.filter((each) =>
        Object.values(goodsOf(world, each)).includes(input.condition),
      )
      return paged(
        matchingLines.flatMap((each) => codesOf(each, kind.lines)),
        input,
      )
    },
    RemovalsQty: (request) =>
      change(request, ({ lines }) => {
        for (const each of lines) Object.assign(each, { [qty]: 0, codes: [] })
      }),
    UpdateQtyByReq: (request) =>
      change(request, (copy) => {
        if (!source || !copy.sBillNo) refuse('单据没有来源单')
        fillFromSource(request.world, copy, billWithCode(request.world, source.kind, copy.sBillNo), kind)
      }),
    /** Makes a receipt of what is still open. */
    Circulation(request) {
      const { user, world } = request
      mustHave(user, kind.pageKey, 'Circulation')
      const application = billOf(request)
      const { id, billCode } = addBill(
        world,
        user,
        target!.kind,
        receiptOf(target!, application),
        openGoods(world, application, target!.kind),
      )
      return { id, billCode }
    },
    Print: () => templates,
  } satisfies Record<string, Method>
  return methods as typeof methods & Fields
}
