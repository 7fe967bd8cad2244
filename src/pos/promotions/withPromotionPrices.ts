import { AMONTDECIMAL, isSameJson } from '@/common'
import { add, multiply, subtract } from '@/common/posArithmetic'
import { organisationNumber } from '../counter/parameters'
import { ownDiscount } from '../cart/memberPrice'
import { sharesOf } from '../cart/pieces'
import { commodityCalculation, roundLineAmount, takesDiscount } from '../cart/price'
import { isPromoted, type CartLine } from '../sale/sale'
import { takesBest } from './offers'

/** A line as the back end returns it. */
export type Returned = CartLine & { saleTypeId?: number; prevailingPrice?: number; membershipPrice?: number }

/** Whether a line meets the promotion that it carries, in one of its two places. */
const isMet = (line: Pick<CartLine, 'activiteId' | 'activiteId1' | 'matchRule' | 'matchRule1'>) =>
  (line.activiteId > 0 && !!line.matchRule) || (line.activiteId1 > 0 && !!line.matchRule1)

/** Whether a line is sold without any promotion where the back end takes the best for all others. */
export const staysPlain = (line: CartLine) =>
  takesBest() && !isPromoted(line) && (!!line.isPositivePrice || !!line.wantsNoActivity)

/** What an answer may change. All else is the line's own, and may have changed while the back end was asked. */
const theirs = new Set([
  ...['seq', 'qty', 'payamount', 'discount', 'performanceFactor', 'performanceAmount', 'companyPrefAmount'],
  ...['activiteId', 'activiteTypeId', 'activityCode', 'activityName', 'matchRule'],
  ...['activiteId1', 'activiteTypeId1', 'activityCode1', 'activityName1', 'matchRule1'],
  // The till doesn't read these fields of a promotion, but sends them with the order.
  ...['actDescription', 'preBenchmarkPriceId', 'actDescription1', 'preBenchmarkPriceId1', 'generalExchActList'],
  ...['swapProductQty', 'seckillEnabled', 'isDiscountCoupon', 'actFirstCouponEnabled', 'doubleDiscountModeId'],
])

const fourDigits = (amount: number) => Number(AMONTDECIMAL(amount, 4))

/** A line of an answer, with its amounts rounded as this till rounds. */
function pricedLine(
  { prevailingPrice, membershipPrice, saleTypeId, ...returned }: Returned,
  knownLine: CartLine,
): CartLine {
  const line: CartLine = {
    ...knownLine,
    ...Object.fromEntries(Object.entries(returned).filter(([name]) => theirs.has(name))),
    saleTypeID: saleTypeId ?? knownLine.saleTypeID,
    // Goods that were on hold were asked about with their held price, so the answer knows no other prices of theirs.
    ...(knownLine.heldPrice === undefined && {
      npPrice: fourDigits(prevailingPrice ?? knownLine.npPrice),
      memberPrice: fourDigits(membershipPrice ?? knownLine.memberPrice),
    }),
  }
  // Without its promotion a line costs what its goods cost.
  if (!isMet(line))
    return commodityCalculation([
      { ...line, performanceFactor: 1, discount: isMet(knownLine) ? ownDiscount(line) : knownLine.discount },
    ])[0]
  const exact = multiply(line.payamount, takesDiscount(line) ? knownLine.couponDiscount || 1 : 1)
  const payamount = roundLineAmount(exact)
  return {
    ...line,
    payamount,
    discount: Number(AMONTDECIMAL(line.discount, Math.ceil(organisationNumber('Sys0002')) || 4)),
    payPrice: line.qty ? roundLineAmount(payamount / line.qty) : 0,
    roundAmount: Number((exact - payamount).toFixed(10)),
    preferentialAmount: roundLineAmount(Math.abs(multiply(line.retailPrice, line.qty)) - Math.abs(payamount)),
  }
}

/** The back end's last answer about a line: the same answer again changes nothing. */
const answersByLine = new WeakMap<CartLine, string>()
const answerTextOf = (row: Returned) =>
  [
    row.qty,
    row.payamount,
    row.discount,
    row.matchRule,
    row.matchRule1,
    row.activiteId,
    row.activiteId1,
    row.swapProductQty,
    row.seckillEnabled,
    row.performanceFactor,
    row.doubleDiscountModeId,
    row.isDiscountCoupon,
  ].join()
function onlyPart(row: Returned, knownLine: CartLine) {
  const answerText = `${answerTextOf(row)},${knownLine.couponDiscount}`
  if (answersByLine.get(knownLine) === answerText) return knownLine
  const line = unlessEqual(pricedLine(row, knownLine), knownLine)
  answersByLine.set(line, answerText)
  return line
}

const isEqual = (one: unknown, other: unknown) => one === other || (typeof one === 'object' && isSameJson(one, other))
/** The known line where nothing on it has changed: a screen draws only what has. */
const unlessEqual = (line: CartLine, knownLine: CartLine) =>
  (Object.keys(line) as (keyof CartLine)[]).every((name) => isEqual(line[name], knownLine[name])) ? knownLine : line

function piecesBySku(lines: Pick<CartLine, 'skuId' | 'qty'>[]) {
  const sums = new Map<number, number>()
  for (const { skuId, qty } of lines) sums.set(skuId, add(sums.get(skuId) ?? 0, qty))
  return sums
}

/** The parts of a line: each has a number of its own, and its share of what belongs to single pieces. */
function asParts(parts: CartLine[], line: CartLine, usedSeqs: Set<number>) {
  const shares = sharesOf(
    line,
    parts.map(({ qty }) => qty),
  )
  return parts.map((part, at) => {
    let { seq } = part
    if (at) while (usedSeqs.has(seq)) seq++
    usedSeqs.add(seq)
    return { ...part, seq, ...shares[at] }
  })
}

/**
 * The cart with its promotion prices. A typed price stays. If a promotion applies to only some of a line's pieces, the
 * answer has several lines for it, which stay together. Packages, lines from a sold order and lines whose pieces are
 * missing in the answer stay as they are.
 */
export function withPromotionPrices(returned: Returned[], lines: CartLine[]): CartLine[] {
  const linesToPrice = lines.filter(
    (line) => !line.packageId && !line.sourceBillNo && line.typedPrice === undefined && !staysPlain(line),
  )
  const usedSeqs = new Set(lines.map((line) => line.seq))
  const linesBySeq = new Map(linesToPrice.map((line) => [line.seq, line]))
  const rowsByLine = new Map<CartLine, Returned[]>()
  const addRow = (line: CartLine | undefined, row: Returned) =>
    void (line && rowsByLine.set(line, [...(rowsByLine.get(line) ?? []), row]))
  for (const row of returned) addRow(linesBySeq.get(row.seq), row)
  // A part may have a new number. It belongs to the line that lacks its pieces: another line of the same goods may be hot and not iced.
  const lackingQtyOf = (line: CartLine) =>
    (rowsByLine.get(line) ?? []).reduce((left, { qty }) => subtract(left, qty), line.qty)
  for (const row of returned.filter(({ seq }) => !usedSeqs.has(seq))) {
    const alike = linesToPrice.filter(({ skuId }) => skuId === row.skuId)
    addRow(alike.find((line) => lackingQtyOf(line) >= row.qty) ?? alike[0], row)
  }
  const [piecesBefore, piecesAfter] = [piecesBySku(linesToPrice), piecesBySku([...rowsByLine.values()].flat())]
  return lines.flatMap((line) => {
    const rows = rowsByLine.get(line)
    if (rows?.length === 1) return [onlyPart(rows[0], line)]
    if (rows)
      return asParts(
        rows.map((row) => pricedLine(row, line)),
        line,
        usedSeqs,
      )
    const wasJoined = linesBySeq.has(line.seq) && piecesAfter.get(line.skuId) === piecesBefore.get(line.skuId)
    return wasJoined ? [] : [line]
  })
}
