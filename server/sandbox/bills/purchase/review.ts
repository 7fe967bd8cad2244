import type { Bill } from '../../engine/kind'
import { mayBeShort } from '../../engine/parameters'
import { asSeenBy } from '../../engine/products'
import { take } from '../../engine/review'
import { stock } from '../../engine/stock'
import { goodsOf } from '../../engine/views'
import { Refusal, type Fields, type Method, type Request } from '../../service'
import type { World } from '../../world'
import { excess, type PurchaseKind } from './progress'

/** Goods without a price, or bought at their retail price. */
const badPrices = ({ user, world }: Request, bill: Bill) =>
  bill.lines
    .map((line) => ({
      ...goodsOf(world, line),
      orgTaxSettlementPrice: Number(line.orgTaxSettlementPrice),
      qty: line.qty,
    }))
    .filter((row) => row.qty && (!row.orgTaxSettlementPrice || row.orgTaxSettlementPrice === row.retailPrice))
    .map(({ barCode, retailPrice, orgTaxSettlementPrice }) =>
      asSeenBy(user, { barCode, retailPrice, orgTaxSettlementPrice }),
    )

/** The source lines of which the bill has too much, under the names of its kind. */
export const tooMuch = (world: World, kind: PurchaseKind, bill: Bill) =>
  excess(world, kind, bill).map(({ skuId, qty, open }) => {
    const { barCode, productCode } = goodsOf(world, { skuId })
    const openQty = Math.max(open, 0)
    const quantities = {
      purchaseDelivery: { arrivalQty: qty, availableQty: openQty },
      purchaseStockIn: { inQty: qty, okInQty: openQty },
    }[kind.file] ?? { outQty: qty, okOutQty: openQty }
    return { barCode, productCode, ...quantities, difference: qty - openQty }
  })

/** The goods of which the warehouse has fewer than the bill takes. */
export function tooFew(world: World, { stockId, lines }: Bill) {
  const goodsByBatch = new Map<string, { skuId: number; batchNo: string; qty: number }>()
  for (const { skuId, batchNo, qty } of lines) {
    const key = `${skuId}/${batchNo}`
    goodsByBatch.set(key, { skuId, batchNo, qty: (goodsByBatch.get(key)?.qty ?? 0) + qty })
  }
  return [...goodsByBatch.values()].flatMap(({ skuId, batchNo, qty }) => {
    const invQty = stock(world).qty(Number(stockId), skuId, { batchNo: batchNo || undefined })
    return qty && qty > invQty ? [{ barCode: goodsOf(world, { skuId }).barCode, qty, invQty }] : []
  })
}

/** The steps of the review. The answer says what prevents a step, partly as a list. */
export function purchaseReview(kind: PurchaseKind, billOf: (request: Request, id: unknown) => Bill) {
  const excessField = {
    purchaseDelivery: 'checkArrivalQtyValidityOutPuts',
    purchaseStockIn: 'checkInQtyValidityOutPuts',
    purchaseStockOut: 'checkReturnQtyValidityOutPuts',
  }[kind.file]
  const isOutgoing = ['purchaseReturn', 'purchaseStockOut'].includes(kind.file)

  function refusal(request: Request, bill: Bill): Fields | undefined {
    const { input, world } = request
    const prices = kind.file === 'purchaseDelivery' || input.isUserMakeSurePrice ? [] : badPrices(request, bill)
    if (prices.length) return { checkBillPriceOutputs: prices }
    const emptyLines = bill.lines.filter((line) => !line.qty)
    if (kind.moves && emptyLines.length && emptyLines.length < bill.lines.length && !input.isUserMakeSureDelete0Qty) {
      return { zeroQtyBarCodes: emptyLines.map((line) => goodsOf(world, line).barCode) }
    }
    const over = excessField ? tooMuch(world, kind, bill) : []
    return over.length ? { [excessField!]: over } : shortage({ input, world }, bill)
  }
  function shortage({ input, world }: Pick<Request, 'input' | 'world'>, bill: Bill): Fields | undefined {
    const short = isOutgoing && !(input.isUserMakeSure && mayBeShort(world)) ? tooFew(world, bill) : []
    return short.length ? { checkStockOutputs: short } : undefined
  }

  /** What is checked before each step, and the status that a bill must have for it. */
  const checks: Partial<Record<string, typeof refusal>> = { send: refusal, audit: shortage }
  const dueAt: Partial<Record<string, number>> = { send: 0, audit: 1 }

  const step =
    (name: 'send' | 'antiSend' | 'audit' | 'antiAudit' | 'retrieval'): Method =>
    (request) =>
      ([request.input.ids].flat() as unknown[]).map((id) => {
        const bill = billOf(request, id)
        // If a colleague has already taken this step, goods may be missing because of it. `take` then says so.
        const fault = bill.status === dueAt[name] ? checks[name]?.(request, bill) : undefined
        if (fault) return { id: bill.id, isSuccess: false, result: '', ...fault }
        try {
          if (name === 'send' && request.input.isUserMakeSureDelete0Qty)
            bill.lines = bill.lines.filter((line) => line.qty)
          take(name, bill, kind, request)
          return { id: bill.id, isSuccess: true, result: { audit: '审核成功', send: '送审成功' }[name as string] ?? '' }
        } catch (error) {
          if (!(error instanceof Refusal)) throw error
          const over = name === 'audit' && excessField ? tooMuch(request.world, kind, bill) : []
          return { id: bill.id, isSuccess: false, result: error.message, ...(over.length && { [excessField!]: over }) }
        }
      })
  return {
    Send: step('send'),
    AntiSend: step('antiSend'),
    Audit: step('audit'),
    AntiAudit: step('antiAudit'),
    Retrieval: step('retrieval'),
  }
}
