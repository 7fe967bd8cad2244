import type { Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { Bill } from '@/bills/bill'
import { sourceVerdict, type OpenQuantity } from '@/bills/goods'
import { lineOfBatch, type BillLine, type LineChanges } from '@/bills/lines'
import type { BatchQuantity, ScanQuestion } from '@/bills/questions'

/** A line of goods that arrive. */
export interface ArrivedLine extends BillLine {
  moveInoutId?: number
  /** The price of the receiving side's price system. */
  inRetailPrice?: number
  isAdd?: boolean
}

/** The line with this received quantity. Without a price system, the line's own price is used. */
export const withInQty = (line: ArrivedLine, qty: number): ArrivedLine => ({
  ...line,
  inQty: qty,
  inAmount: FLOAT_CALC.multiply(qty, line.inRetailPrice ?? line.retailPrice ?? 0),
})

/** Below 0 if pieces are missing, above 0 if there are too many. */
export const differenceOf = ({ inQty, outQty }: BillLine) =>
  FLOAT_CALC.subtract(Number(inQty || 0), Number(outQty || 0))

/**
 * The state of the whole count, by SKU, since pieces may arrive in another batch than they were sent in. While lines are
 * still to load, their difference and that of goods in batches are known only as one sum.
 */
export function countOf({
  lines,
  totalCount,
  totalQty,
  totals,
}: Pick<Bill, 'lines' | 'totalCount' | 'totalQty' | 'totals'>) {
  const outQty = totals.outQty ?? 0
  const isComplete = lines.length >= totalCount
  const sum = (part: number[]) => part.reduce((total, difference) => FLOAT_CALC.add(total, difference), 0)
  const differenceBySku = new Map<number, number>()
  for (const line of lines.filter(({ lotMgt }) => isComplete || !lotMgt))
    differenceBySku.set(line.skuId, FLOAT_CALC.add(differenceBySku.get(line.skuId) ?? 0, differenceOf(line)))
  const known = [...differenceBySku.values()]
  const differences = isComplete
    ? known
    : [...known, FLOAT_CALC.subtract(FLOAT_CALC.subtract(totalQty, outQty), sum(known))]
  return {
    isComplete,
    outQty,
    inQty: totalQty,
    missing: -sum(differences.filter((each) => each < 0)),
    excess: sum(differences.filter((each) => each > 0)),
  }
}

/** Whether the chain has its receipts counted against what was sent (KC0011). */
export const areReceiptsCounted = (KC0011?: string) => ['1', '3', '4', '5'].includes(KC0011 ?? '')

/**
 * Whether this quantity may be scanned. Surplus pieces are best put aside at once, since the receipt couldn't be sent with
 * them. Unique codes that weren't sent are refused earlier, in `useArrivals.ts`.
 */
export const scanVerdict = (question: ScanQuestion, sent: OpenQuantity[], KC0011?: string, t?: Translate) =>
  sourceVerdict(question, sent, {
    anyGoods: !areReceiptsCounted(KC0011),
    anyQuantity: !areReceiptsCounted(KC0011),
    excess: ['moreThanSent', 'SKU: {0}调入数量大于调出数量，请核对'],
    t,
  })

/**
 * Spreads the received pieces of a line over the chosen batches. The sent quantities don't change: if the batch in which a
 * line was sent isn't among the chosen ones, the line keeps it, with nothing received. `unseen` are lines that the page
 * hasn't loaded yet.
 */
export function spreadOverBatches(
  line: BillLine,
  chosen: BatchQuantity[],
  lines: BillLine[],
  unseen: BillLine[] = [],
): LineChanges {
  const arrived = chosen.map((batch) => {
    const { batchNo, productionDate, expirationDate, nowQty } = batch
    const batchLine = lineOfBatch([...lines, ...unseen], line, batch, (other) => other.inBatchNo || other.batchNo) ?? {
      ...line,
      ...{ id: 0, originQty: 0, outQty: 0, batchNo: '' },
    }
    // If the batch doesn't name its line, the chosen quantity doesn't include the pieces that the line already has.
    const unseenQty = !batch.billId && unseen.includes(batchLine) ? Number(batchLine.inQty || 0) : 0
    const remark = batchNo === batchLine.batchNo ? batchLine.remark : ''
    const outAmount = FLOAT_CALC.multiply(batchLine.retailPrice, Number(batchLine.outQty || 0))
    return withInQty(
      { ...batchLine, isAdd: true, inBatchNo: batchNo, productionDate, expirationDate, remark, outAmount },
      FLOAT_CALC.add(nowQty, unseenQty),
    )
  })
  const isKept = arrived.some((each) => each.id === line.id)
  return {
    add: arrived.filter((each) => !each.id),
    upd: [
      ...arrived.filter((each) => each.id),
      ...(!isKept && line.batchNo ? [withInQty({ ...line, inBatchNo: '' }, 0)] : []),
    ],
    del: !isKept && !line.batchNo ? [line] : [],
  }
}
