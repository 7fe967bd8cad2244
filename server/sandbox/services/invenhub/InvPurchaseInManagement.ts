import { stockIn } from '../../bills/purchase/kinds'
import { removeCodes, takeRows } from '../../bills/purchase/lines'
import { openSkus } from '../../bills/purchase/progress'
import { tooMuch } from '../../bills/purchase/review'
import { purchaseMethods, told } from '../../bills/purchase/service'
import { paged, refuse, service, type Method } from '../../service'

const stockIns = purchaseMethods(stockIn, 'invPurchaseOrderId')
const save: Method = (request) => told(() => ({ purInBas: stockIns.save(request) }))

export default service({
  ...stockIns.methods,
  CreateNew: save,
  UpdateNew: save,
  /** What goes beyond the arrival is refused with a list. */
  CreateOrUpdateByApp(request) {
    const { input, world } = request
    let over: object[] = []
    const answer = told(() => {
      stockIns.change(request, input.invPurchaseId, (copy) => {
        takeRows(world, stockIn, copy, stockIns.rowsOf(input), !!input.isScanCode)
        over = tooMuch(world, stockIn, copy)
        if (over.length) refuse('入库数量大于可入库数量')
      })
    })
    return { ...answer, checkInQtyValidityOutPuts: over }
  },
  UpdateAmount: () => null,
  /** What may still come in of each line of the arrival, and of each SKU. */
  QueryArrivalSKUQtyById: (request) => openSkus(request.world, stockIn, stockIns.billOf(request)),
  QueryArrivalSKUQty(request) {
    const { input, world } = request
    const asked = new Set((input.dtlInputDtos ?? []).map((row: { skuId: unknown }) => Number(row.skuId)))
    const sums = new Map<number, number>()
    for (const { skuId, qty } of openSkus(world, stockIn, stockIns.billOf(request))) sums.set(skuId, (sums.get(skuId) ?? 0) + qty)
    return [...sums].filter(([skuId]) => asked.has(skuId)).map(([skuId, qty]) => ({ skuId, qty }))
  },
  JointSearchArrival: stockIns.before,
  CreateByScmArrivalByApp: (request) => told(() => stockIns.makeOf(request, request.input.scmArrivalIds)),
  CreateDtlByScmArrival: (request) => stockIns.addOf(request, request.input.scmArrivalIds),
  QueryUniqueDtlList(request) {
    const { input } = request
    return paged(stockIns.codesOf(request, input.purchaseInId, input.condition, Number(input.conditionType)), input)
  },
  DeleteUniqueDtl: (request) => told(() => void stockIns.change(request, request.input.purchaseInId, (copy) => removeCodes(copy, request.input.ids))),
})
