import { billsOf } from '../../engine/bills'
import type { Bill, BillKind, Line } from '../../engine/kind'
import type { World } from '../../world'

export interface PurchaseKind extends BillKind {
  /** The kinds of bill before and after this one. */
  source?: () => PurchaseKind
  next?: () => PurchaseKind[]
  /** How much of a source line all bills of this kind together may take, if not all of it. */
  allows?: (world: World, line: Line) => number
  /** The lines are paged by product, but the total counts colours and sizes. */
  countsSizes?: boolean
}

export const piecesOf = (lines: Line[]) => lines.reduce((sum, line) => sum + line.qty, 0)

/** The bills of a kind that were made from this one, without voided ones. */
export function purchaseBillsFrom(world: World, targetKind: PurchaseKind, { lines }: Pick<Bill, 'lines'>) {
  const ids = new Set(lines.map((line) => line.id))
  return billsOf(world, targetKind).filter(
    (bill) => bill.status < 5 && bill.lines.some((line) => ids.has(line.sourceDtlId)),
  )
}

/** What bills of a kind can still take of a line. Drafts count too, but not the bill `without`. */
export function openQtyOf(world: World, targetKind: PurchaseKind, line: Line, without?: number) {
  const otherBills = billsOf(world, targetKind).filter((bill) => bill.status < 5 && bill.id !== without)
  return (
    (targetKind.allows?.(world, line) ?? line.qty) -
    piecesOf(otherBills.flatMap((bill) => bill.lines).filter((other) => other.sourceDtlId === line.id))
  )
}

/** The source lines of a bill, with what is left of them. */
export function sourcesOf(world: World, kind: PurchaseKind, bill: Bill) {
  if (!kind.source) return []
  const sourceLineIds = new Set(bill.lines.map((line) => line.sourceDtlId).filter(Boolean))
  const sourceCodes = new Set(String(bill.sourceBillNo ?? '').split(','))
  // Lines that were removed from the bill can still be scanned for it.
  const lines = billsOf(world, kind.source()).flatMap((other) =>
    other.lines.filter(
      (line) =>
        sourceLineIds.has(line.id) || (sourceCodes.has(other.billCode) && openQtyOf(world, kind, line, bill.id) > 0),
    ),
  )
  return lines.map((line) => ({
    id: line.id,
    skuId: line.skuId,
    batchNo: line.batchNo,
    open: openQtyOf(world, kind, line, bill.id),
  }))
}

/** The lines of which a bill has more than its source allows. */
export const excess = (world: World, kind: PurchaseKind, bill: Bill) =>
  sourcesOf(world, kind, bill)
    .map((source) => ({ ...source, qty: piecesOf(bill.lines.filter((line) => line.sourceDtlId === source.id)) }))
    .filter(({ qty, open }) => qty > Math.max(open, 0))

/** How much more a bill may take of each source line. */
export const openSkus = (world: World, kind: PurchaseKind, bill: Bill) =>
  sourcesOf(world, kind, bill).map(({ id, skuId, open }) => ({
    skuId,
    arrivalOrderDtlId: id,
    returnOrderDtlId: id,
    qty: Math.max(open - piecesOf(bill.lines.filter((line) => line.sourceDtlId === id)), 0),
  }))
