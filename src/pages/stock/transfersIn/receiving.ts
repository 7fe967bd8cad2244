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

/** A line of which this much has arrived. Without a price system its own price counts. */
export const withInQty = (line: ArrivedLine, qty: number): ArrivedLine => ({
  ...line,
  inQty: qty,
  inAmount: FLOAT_CALC.multiply(qty, line.inRetailPrice ?? line.retailPrice ?? 0),
})

/** Missing pieces are below zero, those too many above. */
export const differenceOf = ({ inQty, outQty }: BillLine) =>
  FLOAT_CALC.subtract(Number(inQty || 0), Number(outQty || 0))

/** How the whole count stands. While lines are still to be loaded, missing pieces and those too many can only be set off. */
export function countOf({
  lines,
  totalCount,
  totalQty,
  totals,
}: Pick<Bill, 'lines' | 'totalCount' | 'totalQty' | 'totals'>) {
  const outQty = totals.outQty ?? 0
  const differences = lines.length < totalCount ? [FLOAT_CALC.subtract(totalQty, outQty)] : lines.map(differenceOf)
  const sum = (part: number[]) => part.reduce((total, difference) => FLOAT_CALC.add(total, difference), 0)
  return {
    outQty,
    inQty: totalQty,
    missing: -sum(differences.filter((each) => each < 0)),
    excess: sum(differences.filter((each) => each > 0)),
  }
}

/** Whether the chain has its receipts counted against what was sent (KC0011). */
export const isCounted = (KC0011?: string) => ['1', '3', '4', '5'].includes(KC0011 ?? '')

/**
 * May this quantity be scanned? What is too many is best put aside at once: the receipt couldn't be sent with it. Unique
 * codes that weren't sent are refused before this, in `useArrivals.ts`.
 */
export const scanVerdict = (question: ScanQuestion, sent: OpenQuantity[], KC0011?: string, t?: Translate) =>
  sourceVerdict(question, sent, {
    anyGoods: !isCounted(KC0011),
    anyQuantity: !isCounted(KC0011),
    excess: ['moreThanSent', 'SKU: {0}调入数量大于调出数量，请核对'],
    t,
  })

/**
 * Spreads what has arrived of a line over the chosen batches. The sending side stays as it was: a line that was sent in
 * a batch which is not among them keeps that, and has received nothing. `unseen` are lines that the page has still to load.
 */
export function inBatches(
  line: BillLine,
  chosen: BatchQuantity[],
  lines: BillLine[],
  unseen: BillLine[] = [],
): LineChanges {
  const arrived = chosen.map((batch) => {
    const { batchNo, productionDate, expirationDate, nowQty } = batch
    const known = lineOfBatch([...lines, ...unseen], line, batch, (other) => other.inBatchNo || other.batchNo) ?? {
      ...line,
      ...{ id: 0, originQty: 0, outQty: 0, batchNo: '' },
    }
    // Unless the batch named its line, the user has chosen without the pieces that it has already.
    const before = !batch.billId && unseen.includes(known) ? Number(known.inQty || 0) : 0
    const remark = batchNo === known.batchNo ? known.remark : ''
    const outAmount = FLOAT_CALC.multiply(known.retailPrice, Number(known.outQty || 0))
    return withInQty(
      { ...known, isAdd: true, inBatchNo: batchNo, productionDate, expirationDate, remark, outAmount },
      FLOAT_CALC.add(nowQty, before),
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
