import { FLOAT_CALC, patch } from '@/common'
import type { Bill, BillHeader } from '../bill/kind'
import type { BillLine } from './line'

/** Whether two lines hold the same goods, with the same option. */
export const isSameGoods = (one: BillLine, other: BillLine) =>
  one.skuId === other.skuId && (one.productProperty || '') === (other.productProperty || '')

/**
 * Puts goods into a bill that is saved whole, where they wait for its next save. `merge` combines them with a line that
 * already has the same goods.
 */
export function addUnsaved<H extends BillHeader>(
  bill: Pick<Bill<H>, 'kind' | 'lines' | 'totalQty' | 'totalCount' | 'isDtlModify'>,
  rows: BillLine[],
) {
  const { savedWhole, qtyKey } = bill.kind
  const qtyOf = (line?: BillLine) => Number(line?.[qtyKey] ?? 0)
  for (const row of rows) {
    const existingLine = bill.lines.find((line) => isSameGoods(line, row) && line.rowStatus !== 'del')
    const qtyBefore = qtyOf(existingLine)
    if (existingLine)
      patch(existingLine, savedWhole!.merge(existingLine, row), {
        rowStatus: existingLine.rowStatus === 'add' ? 'add' : 'upd',
      })
    else {
      bill.lines.push({ ...row, rowStatus: 'add', originQty: 0, originAmount: 0 })
      bill.totalCount++
    }
    bill.totalQty = FLOAT_CALC.add(bill.totalQty, FLOAT_CALC.subtract(qtyOf(existingLine ?? row), qtyBefore))
  }
  if (rows.length) bill.isDtlModify = true
}
