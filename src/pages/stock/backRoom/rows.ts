import type { Goods } from '@/backRoom'

/** Goods to be moved for one purpose. A SKU has a row for each purpose. */
export interface MoveRow extends Goods {
  /** The purpose. */
  status: number
  count: number
}

/** Several SKUs may share a barcode, or have none. */
const skuOf = ({ skuId, barcode }: MoveRow) => skuId || barcode
export const rowKey = (row: MoveRow) => `${skuOf(row)} ${row.status}`
const isSame = (one: MoveRow, other: MoveRow) => rowKey(one) === rowKey(other)

/** Adds goods to their existing row, or as a new row. The row takes over the stock from the latest lookup. */
export function addRow(bills: MoveRow[], row: MoveRow): MoveRow[] {
  if (!bills.some((other) => isSame(other, row))) return [...bills, row]
  return bills.map((other) => (isSame(other, row) ? { ...row, count: other.count + row.count } : other))
}

/**
 * Changes a row's count by an amount, and removes the row at 0. Returns nothing if the row has fewer pieces than should be
 * taken off.
 */
export function changeCount(bills: MoveRow[], row: MoveRow, amount: number): MoveRow[] | undefined {
  const changed = bills.map((other) => (isSame(other, row) ? { ...other, count: other.count + amount } : other))
  return changed.some(({ count }) => count < 0) ? undefined : changed.filter(({ count }) => count)
}

/** The rows that remain after the recorded pieces have been subtracted. */
export const without = (bills: MoveRow[], recorded: MoveRow[]): MoveRow[] =>
  bills.flatMap((row) => {
    const count = row.count - (recorded.find((other) => isSame(other, row))?.count ?? 0)
    return count > 0 ? [{ ...row, count }] : []
  })

/** The requested pieces of a row's SKU, for all purposes together. */
export const calculateQtyCount = (bills: MoveRow[], row: MoveRow) =>
  bills.reduce((sum, other) => (skuOf(other) === skuOf(row) ? sum + other.count : sum), 0)

export const moveRecordDtlList = (bills: MoveRow[]) =>
  bills.map(({ count, actualQty, skuId, productId, status }) => ({
    remark: '',
    qty: count,
    actualQty,
    stockUpQty: 0,
    skuId,
    productId,
    status,
    seq: 0,
    moveRecordId: 0,
  }))
