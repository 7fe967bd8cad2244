import { AMONTDECIMAL } from '@/common'
import { subtract } from '@/common/posArithmetic'
import { roundingOf } from '../cart/worth'
import { usual } from '../sale/usualLine'
import { saleTypes, type CartLine } from '../sale/sale'
import type { SoldLine, SoldOrder } from './soldOrder'

/** A line's money, as it was rounded when it was sold. */
function roundedAsSold(order: SoldOrder) {
  const { lineDecimals, lineStyle } = roundingOf(order)
  return (value: number) => Number(AMONTDECIMAL(value, lineDecimals, lineStyle))
}

/** Amounts of which each piece has its part. */
const shared = ['performanceAmount', 'companyPrefAmount'] as const

/**
 * Some pieces of a sold line at what was paid for them, as a line of the cart. The last ones take what is left of the
 * line's amount, so that returns in parts add up to the sale.
 */
function piecesOf(
  order: SoldOrder,
  { backCodes, ...line }: SoldLine,
  qty: number,
  amount: number,
  sign: 1 | -1,
): CartLine {
  const codes = (line.sdPosOrderUniqueDto ?? []).filter(
    ({ productUniqueCode }) => !backCodes || backCodes.includes(productUniqueCode) === sign < 0,
  )
  const round = roundedAsSold(order)
  const part = (value: unknown) => sign * round((Math.abs(Number(value) || 0) / line.showQty) * qty)
  return {
    ...usual,
    ...line,
    skuSpecValue: line.specValueName ?? '',
    barCode: line.barCode ?? '',
    memberPrice: line.retailPrice,
    npPrice: line.retailPrice,
    img: line.pictureUrl ?? '',
    batchNo: line.batchNo ?? '',
    productProperty: line.productProperty ?? '',
    uniqueMgt: !!line.uniqueMgt,
    lotMgt: !!line.lotMgt,
    sdPosOrderUniqueDto: codes,
    employeeId: line.employeeId ?? 0,
    employeeName: line.employeeName ?? '',
    ...Object.fromEntries(shared.map((name) => [name, part(line[name])])),
    qty: sign * qty,
    payamount: sign * amount,
    payPrice: round(amount / qty),
    preferentialAmount: round(line.retailPrice * qty - amount),
    sourceBillNo: line.billCode || order.billCode,
    sourceSeq: line.seq,
    posOrderId: order.id,
    // Which other sizes are there is asked of this shop, and not of the one that sold it.
    isshowotherInvQty: '',
    // Wherever it came from, it is here now.
    deliveryTypeId: usual.deliveryTypeId,
    // Returned goods are a line of their own, of which nothing has gone back yet.
    id: 0,
    rejQty: 0,
    refundPayamount: 0,
  }
}

const leftOf = ({ showQty, rejQty }: SoldLine) => subtract(Math.abs(showQty), Math.abs(rejQty ?? 0))
const amountLeft = ({ payamount, refundPayamount }: SoldLine) =>
  subtract(Math.abs(payamount), Math.abs(refundPayamount ?? 0))

/** Pieces that come back one by one, each rounded up, are worth no more than those that come back together. */
function amountOf(order: SoldOrder, line: SoldLine, qty: number) {
  if (qty === leftOf(line)) return amountLeft(line)
  const round = roundedAsSold(order)
  const worth = (pieces: number) => round((Math.abs(line.payamount) / line.showQty) * pieces)
  const withEarlier = worth(Math.abs(line.rejQty ?? 0) + qty)
  return Math.max(0, Math.min(worth(qty), subtract(withEarlier, Math.abs(line.refundPayamount ?? 0))))
}

/** A line says how many pieces its promotion lets be bought cheaper in all: what stays earns its part of them. */
function addOnsOfKept(line: CartLine, sold: SoldLine[], kept: CartLine[]): CartLine {
  if (!line.swapProductQty) return line
  const promotionOf = ({ activiteTypeId, activiteId }: SoldLine) => `${activiteTypeId ?? ''}/${activiteId ?? ''}`
  const own = sold.find(({ seq }) => seq === line.sourceSeq)!
  const earners = sold.filter((other) => !!other.swapProductQty && promotionOf(other) === promotionOf(own))
  const before = earners.reduce((sum, { showQty }) => sum + Math.max(0, showQty), 0)
  const stays = kept.reduce(
    (sum, { sourceSeq, qty }) => (earners.some(({ seq }) => seq === sourceSeq) ? sum + qty : sum),
    0,
  )
  return { ...line, swapProductQty: Math.ceil((line.swapProductQty * stays) / before) }
}

/** The goods that go back, and those that the customer keeps and buys anew because the order can only go back whole. */
export function returnLines(order: SoldOrder, isSameParagraph: boolean): CartLine[] {
  const whole = !!order.isOvercharge && !isSameParagraph
  const chosen = (line: SoldLine) => (line.isCheck ? line.qty : 0)
  const returned = order.detailList.flatMap((line) => {
    const qty = whole && line.qty > 0 ? leftOf(line) : chosen(line)
    // All pieces of an order that goes back whole come back, and the customer takes the others anew.
    const back = whole ? { ...line, backCodes: undefined } : line
    return qty ? [piecesOf(order, back, qty, amountOf(order, line, qty), -1)] : []
  })
  const kept = whole
    ? order.detailList.flatMap((line) => {
        const qty = line.qty > 0 ? subtract(leftOf(line), chosen(line)) : 0
        if (!qty) return []
        const back = chosen(line) ? amountOf(order, line, chosen(line)) : 0
        return [piecesOf(order, line, qty, subtract(amountLeft(line), back), 1)]
      })
    : []
  const type = isSameParagraph ? saleTypes.newSize : saleTypes.goodsBack
  const lines = [...returned, ...kept.map((line) => addOnsOfKept(line, order.detailList, kept))]
  /** The line that a gift came with has another number now, and stands on the gift's side. */
  const mainOf = (gift: CartLine) =>
    lines.findIndex(({ sourceSeq, qty }) => sourceSeq === gift.presentFromSeq && qty > 0 === gift.qty > 0) + 1
  return lines.map((line, index): CartLine => ({
    ...line,
    seq: index + 1,
    presentFromSeq: line.presentFromSeq && mainOf(line),
    saleTypeID: line.saleTypeID === saleTypes.gift ? line.saleTypeID : type,
  }))
}
