import { AMONTDECIMAL } from '@/common'
import { subtract } from '@/common/posArithmetic'
import { roundingOf } from '../cart/refundWorth'
import { usual } from '../sale/lineDefaults'
import { saleTypes, type CartLine } from '../sale/sale'
import type { SoldLine, SoldOrder } from './soldOrder'

/** Rounds a line's amounts as when it was sold. */
function roundedAsSold(order: SoldOrder) {
  const { lineDecimals, lineStyle } = roundingOf(order)
  return (value: number) => Number(AMONTDECIMAL(value, lineDecimals, lineStyle))
}

/** Amounts that are split between the pieces. */
const splitFields = ['performanceAmount', 'companyPrefAmount'] as const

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
  const shareOf = (value: unknown) => sign * round((Math.abs(Number(value) || 0) / line.showQty) * qty)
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
    ...Object.fromEntries(splitFields.map((name) => [name, shareOf(line[name])])),
    qty: sign * qty,
    payamount: sign * amount,
    payPrice: round(amount / qty),
    preferentialAmount: round(line.retailPrice * qty - amount),
    sourceBillNo: line.billCode || order.billCode,
    sourceSeq: line.seq,
    posOrderId: order.id,
    // The other sizes in stock are requested for this shop, not for the shop that sold the goods.
    isshowotherInvQty: '',
    // The goods are here now, wherever they came from.
    deliveryTypeId: usual.deliveryTypeId,
    // The returned goods are a new line, of which nothing was returned yet.
    id: 0,
    rejQty: 0,
    refundPayamount: 0,
  }
}

const leftOf = ({ showQty, rejQty }: SoldLine) => subtract(Math.abs(showQty), Math.abs(rejQty ?? 0))
const amountLeft = ({ payamount, refundPayamount }: SoldLine) =>
  subtract(Math.abs(payamount), Math.abs(refundPayamount ?? 0))

/** Pieces that are returned one by one, each rounded up, mustn't be worth more than if they were returned together. */
function amountOf(order: SoldOrder, line: SoldLine, qty: number) {
  if (qty === leftOf(line)) return amountLeft(line)
  const round = roundedAsSold(order)
  const worth = (pieces: number) => round((Math.abs(line.payamount) / line.showQty) * pieces)
  const withEarlier = worth(Math.abs(line.rejQty ?? 0) + qty)
  return Math.max(0, Math.min(worth(qty), subtract(withEarlier, Math.abs(line.refundPayamount ?? 0))))
}

/** Reduces how many pieces a promotion lets the customer buy cheaper to the share that the kept goods earn. */
function addOnsOfKept(line: CartLine, soldLines: SoldLine[], keptLines: CartLine[]): CartLine {
  if (!line.swapProductQty) return line
  const promotionOf = ({ activiteTypeId, activiteId }: SoldLine) => `${activiteTypeId ?? ''}/${activiteId ?? ''}`
  const soldLine = soldLines.find(({ seq }) => seq === line.sourceSeq)!
  const earners = soldLines.filter((other) => !!other.swapProductQty && promotionOf(other) === promotionOf(soldLine))
  const soldQty = earners.reduce((sum, { showQty }) => sum + Math.max(0, showQty), 0)
  const keptQty = keptLines.reduce(
    (sum, { sourceSeq, qty }) => (earners.some(({ seq }) => seq === sourceSeq) ? sum + qty : sum),
    0,
  )
  return { ...line, swapProductQty: Math.ceil((line.swapProductQty * keptQty) / soldQty) }
}

/** The returned goods, and those that the customer keeps and buys again because the order can only be returned whole. */
export function returnLines(order: SoldOrder, isSameParagraph: boolean): CartLine[] {
  const isReturnedWhole = !!order.isOvercharge && !isSameParagraph
  const chosenQty = (line: SoldLine) => (line.isCheck ? line.qty : 0)
  const returnedLines = order.detailList.flatMap((line) => {
    const qty = isReturnedWhole && line.qty > 0 ? leftOf(line) : chosenQty(line)
    // If the order is returned whole, all its pieces are returned, and the customer buys the kept ones again.
    const lineToReturn = isReturnedWhole ? { ...line, backCodes: undefined } : line
    return qty ? [piecesOf(order, lineToReturn, qty, amountOf(order, line, qty), -1)] : []
  })
  const keptLines = isReturnedWhole
    ? order.detailList.flatMap((line) => {
        const qty = line.qty > 0 ? subtract(leftOf(line), chosenQty(line)) : 0
        if (!qty) return []
        const returnedAmount = chosenQty(line) ? amountOf(order, line, chosenQty(line)) : 0
        return [piecesOf(order, line, qty, subtract(amountLeft(line), returnedAmount), 1)]
      })
    : []
  const type = isSameParagraph ? saleTypes.newSize : saleTypes.goodsBack
  const lines = [...returnedLines, ...keptLines.map((line) => addOnsOfKept(line, order.detailList, keptLines))]
  /** The new number of the line that a gift came with: the one that is returned or kept like the gift. */
  const mainOf = (gift: CartLine) =>
    lines.findIndex(({ sourceSeq, qty }) => sourceSeq === gift.presentFromSeq && qty > 0 === gift.qty > 0) + 1
  return lines.map((line, index): CartLine => ({
    ...line,
    seq: index + 1,
    presentFromSeq: line.presentFromSeq && mainOf(line),
    saleTypeID: line.saleTypeID === saleTypes.gift ? line.saleTypeID : type,
  }))
}
