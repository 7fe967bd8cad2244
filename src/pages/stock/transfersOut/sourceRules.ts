import type { Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import { sourceVerdict, type OpenQuantity } from '@/bills/goods'
import type { BillLine, LineChanges } from '@/bills/lines'
import type { ScanQuestion } from '@/bills/questions'

/*
 * How strictly a bill follows the request that it was made from (KC0043): "2" takes any goods, "1" any quantity of the
 * requested ones, everything else no more than is still open.
 */
const takesAnyGoods = (KC0043?: string) => KC0043 === '2'
export const takesAnyQuantity = (KC0043?: string) => KC0043 === '1' || KC0043 === '2'

/** Whether this quantity may be scanned. */
export const scanVerdict = (question: ScanQuestion, open: OpenQuantity[], KC0043?: string, t?: Translate) =>
  sourceVerdict(question, open, {
    anyGoods: takesAnyGoods(KC0043),
    anyQuantity: takesAnyQuantity(KC0043),
    excess: ['moreThanRequested', 'SKU: {0}出库数量大于剩余申请数量无法出库'],
    t,
  })

/** The goods that have gone out against a request so far, this bill's saved lines included. */
export interface SourceRow {
  skuId: number
  barcode: string
  productCode: string
  qty: number
  reqQty: number
}

const sum = (list: BillLine[] = [], skuId: number, qtyOf: (line: BillLine) => number) =>
  list.filter((line) => line.skuId === skuId).reduce((total, line) => FLOAT_CALC.add(total, qtyOf(line)), 0)
const outQty = (line: BillLine) => Number(line.outQty ?? 0)
const savedQty = (line: BillLine) => Number(line.originQty ?? line.outQty ?? 0)

/** The requested goods of which more would go out than was asked for; "foreign" when a new line isn't requested at all. */
export function overdrawn(rows: SourceRow[], { add, upd, del }: LineChanges, KC0043?: string) {
  if (!takesAnyGoods(KC0043) && add?.some((line) => !rows.some((row) => row.skuId === line.skuId))) return 'foreign'
  if (takesAnyQuantity(KC0043)) return []
  return rows
    .map((row) => {
      const more =
        sum(add, row.skuId, outQty) + sum(upd, row.skuId, (line) => FLOAT_CALC.subtract(outQty(line), savedQty(line)))
      const qty = FLOAT_CALC.subtract(FLOAT_CALC.add(row.qty, more), sum(del, row.skuId, savedQty))
      return { ...row, qty, diffQty: FLOAT_CALC.subtract(qty, row.reqQty) }
    })
    .filter((row) => row.diffQty > 0)
}
