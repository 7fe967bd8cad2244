import { paged, refuse, type Fields, type Method, asResult } from '../../service'
import { mayBeShort } from '../../engine/parameters'
import { removeCodes, takeRows } from './lines'
import { openSkus, type PurchaseKind } from './progress'
import { tooFew, tooMuch } from './review'
import { purchaseMethods } from './service'

interface Names {
  /** The field with the bill's id: in requests for lines, and in those for codes. */
  id: string
  codesId: string
  /** The answer's fields for the saved header, and for goods that exceed the source. */
  saved: string
  excess: string
}

/** The calls of the bills that move the stock. Their answers say what prevents a step. */
export function stockMethods(kind: PurchaseKind, names: Names) {
  const billService = purchaseMethods(kind, names.id)
  const save: Method = (request) => asResult(() => ({ [names.saved]: billService.save(request) }))
  const methods = {
    ...billService.methods,
    CreateNew: save,
    UpdateNew: save,
    CreateOrUpdateByApp(request) {
      const { input, world } = request
      const lists: Fields = {}
      const answer = asResult(() => {
        billService.change(request, input.invPurchaseId, (copy) => {
          takeRows(world, kind, copy, billService.rowsOf(input), !!input.isScanCode)
          const needsStock = kind.file === 'purchaseStockOut' && !(input.isUserMakeSure && mayBeShort(world))
          Object.assign(lists, {
            [names.excess]: tooMuch(world, kind, copy),
            checkStockOutputs: needsStock ? tooFew(world, copy) : [],
          })
          if (Object.values(lists).some((rows) => rows.length)) refuse('数量超出，请检查')
        })
      })
      return { ...answer, ...lists }
    },
    /** How much the source still allows of each of its lines, and of each SKU. */
    openById(request) {
      const sourceLineIds = new Set(
        ((request.input.dtlInputDtos ?? []) as Fields[]).map((row) =>
          Number(row.arrivalOrderDtlId ?? row.returnOrderDtlId),
        ),
      )
      return openSkus(request.world, kind, billService.billOf(request)).filter((row) =>
        sourceLineIds.has(row.arrivalOrderDtlId),
      )
    },
    openBySku(request) {
      const { input, world } = request
      const skuIds = new Set((input.dtlInputDtos ?? []).map((row: Fields) => Number(row.skuId)))
      const sums = new Map<number, number>()
      for (const { skuId, qty } of openSkus(world, kind, billService.billOf(request)))
        sums.set(skuId, (sums.get(skuId) ?? 0) + qty)
      return [...sums].filter(([skuId]) => skuIds.has(skuId)).map(([skuId, qty]) => ({ skuId, qty }))
    },
    QueryUniqueDtlList: (request) =>
      paged(
        billService.codesOf(
          request,
          request.input[names.codesId],
          request.input.condition,
          Number(request.input.conditionType),
        ),
        request.input,
      ),
    DeleteUniqueDtl: (request) =>
      asResult(
        () =>
          void billService.change(request, request.input[names.codesId], (copy) =>
            removeCodes(copy, request.input.ids),
          ),
      ),
  } satisfies Record<string, Method>
  return { ...billService, methods: methods as typeof methods & Fields }
}
