import { billsOf } from '../../engine/bills'
import { readList as numbersIn } from '../../engine/list'
import { ownBill, ownBills } from '../../engine/ownership'
import type { Bill } from '../../engine/kind'
import { mustHave } from '../../engine/rights'
import { changeOpen, deleteOf, saveOf } from '../../engine/save'
import { goodsOf } from '../../engine/views'
import { anyCase, asResult, refuse, type Fields, type Method, type Request } from '../../service'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'
import { gridOf } from './grid'
import { addLine, takeRows } from './lines'
import { isCoded } from '../sides'
import { listOf, sourcesFor } from './lists'
import { shownPrices, write } from './prices'
import { purchaseBillsFrom, sourcesOf, type PurchaseKind } from './progress'
import { purchaseReview } from './review'
import { addSources, makeFrom } from './sources'
import { header, linePage, totals } from './views'

/** How much more a bill may take from its sources. */
function roomOf(world: World, kind: PurchaseKind, bill: Bill) {
  const openQty = sourcesOf(world, kind, bill).reduce((sum, source) => sum + Math.max(source.open, 0), 0)
  const remainingQty = Math.max(openQty - totals(bill).qty, 0)
  return { canInQty: remainingQty, canOutQty: remainingQty }
}

/** The calls that all purchase bills have. `idKey` names the bill in the requests for its lines. */
export function purchaseMethods(kind: PurchaseKind, idKey: string) {
  const bills = (request: Request) => ownBills(request, kind)
  const billOf = (request: Request, id: unknown = request.input.id) => ownBill(request, kind, id)
  const sources = (request: Request, ids: unknown) => [ids].flat().map((id) => ownBill(request, kind.source!(), id))

  /** Changes the lines of an open bill, all or nothing. A refusal may come with a list. */
  function change(request: Request, id: unknown, edit: (copy: Bill) => void) {
    mustHave(request.user, kind.pageKey, 'Update')
    return changeOpen(request, kind, billOf(request, id), edit)
  }
  const rowsOf = (input: Fields): Fields[] => input.detail ?? input.updateByAppDtos ?? []
  const sourceBillsOf = (world: World, bill: Bill) => {
    const ids = new Set(bill.lines.map((line) => line.sourceDtlId))
    return kind.source
      ? billsOf(world, kind.source()).filter((other) => other.lines.some((line) => ids.has(line.id)))
      : []
  }
  const idsAndCodesOf = (others: Bill[]) => others.map(({ id, billCode }) => ({ id, billCode }))
  const findByCode = (request: Request) =>
    bills(request).find(({ billCode }) => billCode === request.input.billCode) ?? refuse('单据不存在或已被删除')

  const methods = {
    QueryDataPaging: listOf(kind),
    Get: (request) => header(request.world, billOf(request)),
    GetListByApp(request) {
      const bill = billOf(request, request.input[idKey])
      return linePage(request.world, bill, request.input, roomOf(request.world, kind, bill), kind.countsSizes)
    },

    /** The totals of the bill with these quantities. Nothing is saved. */
    GetTotalOfBillByApp(request) {
      const copy = structuredClone(billOf(request, request.input.id ?? request.input.arrivalOrderId))
      takeRows(request.world, kind, copy, rowsOf(request.input), false)
      return { ...totals(copy), ...roomOf(request.world, kind, copy) }
    },
    PreModSupDisByApp(request) {
      const { input, world } = request
      const copy = structuredClone(billOf(request))
      for (const row of (input.dtlUpdateList ?? []) as Fields[]) {
        const line =
          copy.lines.find(({ id, skuId }) => (Number(row.id) ? id === Number(row.id) : skuId === Number(row.skuId))) ??
          addLine(world, copy, { skuId: row.skuId })
        write(copy, line, row)
      }
      const rows = numbersIn(input.skuIds, 'skuIds').flatMap((skuId) => {
        const line = copy.lines.find((other) => other.skuId === Number(skuId))
        if (!line) return []
        const { discount, settlementPrice, settlementAmount } = shownPrices(copy, line)
        return { skuId: line.skuId, discount, settlementPrice, settlementAmount }
      })
      return { dtlUpdateList: rows }
    },

    /** All colours and sizes of a product, with what the bill has of each. */
    GetByApp(request) {
      const { input, world } = request
      const bill = billOf(request, input[idKey] ?? input.invPurchaseId)
      const skus = catalogue(world).skus.filter(
        (sku) =>
          (Number(input.productId)
            ? sku.productId === Number(input.productId)
            : sku.productCode === input.productCode) && sku.status,
      )
      return gridOf(world, bill, skus)
    },

    /** Scanned pieces, typed quantities and cells of a grid. */
    CreateOrUpdateByApp(request) {
      const { input, world } = request
      change(request, input[idKey] ?? input.invPurchaseId ?? input.scmPoId, (copy) =>
        // For arrivals, quantities always replace the old ones.
        takeRows(world, kind, copy, rowsOf(input), kind.file !== 'purchaseDelivery' && !!input.isScanCode),
      )
    },
    Delete: (request) => deleteOf(kind)({ ...request, input: anyCase({ id: billOf(request).id }) }),

    SetQtyFromSourceBillDtl: (request) =>
      asResult(() => {
        change(request, request.input.id, (copy) => {
          if (!copy.lines.length) refuse('单据没有明细，请先扫描或从来源单添加')
          const openQtyBySource = new Map(
            sourcesOf(request.world, kind, copy).map((source) => [source.id, source.open]),
          )
          if (!openQtyBySource.size) refuse('单据没有来源单')
          for (const line of copy.lines) {
            // Goods with unique codes are scanned piece by piece.
            if (isCoded(request.world, kind, line)) continue
            write(copy, line, { qty: Math.max(openQtyBySource.get(line.sourceDtlId) ?? 0, 0) })
            // A source line may have a line for each batch.
            openQtyBySource.set(line.sourceDtlId, (openQtyBySource.get(line.sourceDtlId) ?? 0) - line.qty)
          }
        })
      }),
    SetQtyZeroBillDtl: (request) =>
      asResult(
        () =>
          void change(request, request.input.id, (copy) =>
            copy.lines.forEach((line) => write(copy, Object.assign(line, { codes: [] }), { qty: 0 })),
          ),
      ),
    ...purchaseReview(kind, billOf),
  } satisfies Record<string, Method>

  return {
    methods: methods as typeof methods & Fields,
    save: saveOf(kind),
    billOf,
    change,
    rowsOf,
    /** The unique codes of a product, or with type 1 those that contain a text. */
    codesOf: (request: Request, id: unknown, condition: unknown, type: number) =>
      billOf(request, id).lines.flatMap((line) => {
        const { productCode } = goodsOf(request.world, line)
        return (line.codes as { id: number; productUniqueCode: string }[]).filter((code) =>
          type === 1 ? code.productUniqueCode.includes(String(condition)) : productCode === condition,
        )
      }),

    sourcesFor: (targetKind: PurchaseKind) => sourcesFor(kind, targetKind),
    makeOf(request: Request, ids: unknown) {
      mustHave(request.user, kind.pageKey, 'Create')
      const { world, user } = request
      const bill = makeFrom(world, user, kind, sources(request, ids))
      billsOf(world, kind).push(bill)
      return { id: bill.id, billCode: bill.billCode }
    },
    addOf: (request: Request, ids: unknown) =>
      void change(request, request.input.id, (copy) => addSources(request.world, kind, copy, sources(request, ids))),

    /** The bills from which this one was made, and those made from it. */
    before: (request: Request) => idsAndCodesOf(sourceBillsOf(request.world, findByCode(request))),
    after:
      (...kinds: PurchaseKind[]) =>
      (request: Request) =>
        idsAndCodesOf(
          kinds.reduce(
            (bills, targetKind) => bills.flatMap((bill) => purchaseBillsFrom(request.world, targetKind, bill)),
            [findByCode(request)],
          ),
        ),
  }
}
