import type { Bill } from '../../engine/kind'
import { take } from '../../engine/review'
import { goodsOf } from '../../engine/views'
import { Refusal, type Fields, type Method, type Request } from '../../service'
import type { World } from '../../world'
import { excess, type PurchaseKind } from './progress'

/** Goods without a price, or bought for what they are sold for. */
const badPrices = (world: World, bill: Bill) =>
  bill.lines
    .map((line) => ({ ...goodsOf(world, line), orgTaxSettlementPrice: Number(line.orgTaxSettlementPrice), qty: line.qty }))
    .filter((row) => row.qty && (!row.orgTaxSettlementPrice || row.orgTaxSettlementPrice === row.retailPrice))
    .map(({ barCode, retailPrice, orgTaxSettlementPrice }) => ({ barCode, retailPrice, orgTaxSettlementPrice }))

/** Each source line of which the bill holds too much, under the names that its kind uses. */
export const tooMuch = (world: World, kind: PurchaseKind, bill: Bill) =>
  excess(world, kind, bill).map(({ skuId, qty, open }) => {
    const { barCode, productCode } = goodsOf(world, { skuId })
    const left = Math.max(open, 0)
    return { barCode, productCode, arrivalQty: qty, availableQty: left, inQty: qty, okInQty: left, difference: qty - left }
  })

/** The steps of the review. What stands in the way is said in the answer, some of it as a list. */
export function purchaseReview(kind: PurchaseKind, billOf: (request: Request, id: unknown) => Bill) {
  const list = { purchaseDelivery: 'checkArrivalQtyValidityOutPuts', purchaseStockIn: 'checkInQtyValidityOutPuts' }[kind.file]

  function refusal({ input, world }: Request, bill: Bill): Fields | undefined {
    const prices = kind.file === 'purchaseDelivery' || input.isUserMakeSurePrice ? [] : badPrices(world, bill)
    if (prices.length) return { checkBillPriceOutputs: prices }
    const zero = bill.lines.filter((line) => !line.qty)
    if (kind.moves && zero.length && zero.length < bill.lines.length && !input.isUserMakeSureDelete0Qty) {
      return { zeroQtyBarCodes: zero.map((line) => goodsOf(world, line).barCode) }
    }
    const over = list ? tooMuch(world, kind, bill) : []
    return over.length ? { [list!]: over } : undefined
  }

  const step = (name: 'send' | 'antiSend' | 'audit' | 'antiAudit' | 'retrieval'): Method => (request) =>
    ([request.input.ids].flat() as unknown[]).map((id) => {
      const bill = billOf(request, id)
      const fault = name === 'send' ? refusal(request, bill) : undefined
      if (fault) return { id: bill.id, isSuccess: false, result: '', ...fault }
      try {
        if (name === 'send' && request.input.isUserMakeSureDelete0Qty) bill.lines = bill.lines.filter((line) => line.qty)
        take(name, bill, kind, request)
        return { id: bill.id, isSuccess: true, result: { audit: '审核成功', send: '送审成功' }[name as string] ?? '' }
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        const over = name === 'audit' && list ? tooMuch(request.world, kind, bill) : []
        return { id: bill.id, isSuccess: false, result: error.message, ...(over.length && { [list!]: over }) }
      }
    })
  return { Send: step('send'), AntiSend: step('antiSend'), Audit: step('audit'), AntiAudit: step('antiAudit'), Retrieval: step('retrieval') }
}
