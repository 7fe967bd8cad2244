import { billsOf } from '../../engine/bills'
import type { Bill, BillKind, Line } from '../../engine/kind'
import type { World } from '../../world'

export interface PurchaseKind extends BillKind {
  /** What it is made from, and what is made from it. */
  source?: () => PurchaseKind
  made?: () => PurchaseKind
}

const piecesOf = (lines: Line[]) => lines.reduce((sum, line) => sum + line.qty, 0)

/** The bills made from this one, but for those that were given up. */
export const madeFrom = (world: World, kind: PurchaseKind, { lines }: Bill) => {
  const ids = new Set(lines.map((line) => line.id))
  return kind.made ? billsOf(world, kind.made()).filter((bill) => bill.status < 5 && bill.lines.some((line) => ids.has(line.sourceDtlId))) : []
}

/** What the next bills can still take of a line: those that hold it count whether they have been sent or not. One of them may be left out. */
export function openOf(world: World, kind: PurchaseKind, line: Line, without?: number) {
  const others = kind.made ? billsOf(world, kind.made()).filter((bill) => bill.status < 5 && bill.id !== without) : []
  return line.qty - piecesOf(others.flatMap((bill) => bill.lines).filter((other) => other.sourceDtlId === line.id))
}

/** The source lines of a bill, with what they leave for it. */
export function sourcesOf(world: World, kind: PurchaseKind, bill: Bill) {
  const ids = new Set(bill.lines.map((line) => line.sourceDtlId).filter(Boolean))
  if (!kind.source || !ids.size) return []
  const source = kind.source()
  const lines = billsOf(world, source).flatMap((other) => other.lines).filter((line) => ids.has(line.id))
  return lines.map((line) => ({ id: line.id, skuId: line.skuId, open: openOf(world, source, line, bill.id) }))
}

/** Where a bill holds more than its source leaves it. */
export const excess = (world: World, kind: PurchaseKind, bill: Bill) =>
  sourcesOf(world, kind, bill)
    .map((source) => ({ ...source, qty: piecesOf(bill.lines.filter((line) => line.sourceDtlId === source.id)) }))
    .filter(({ qty, open }) => qty > Math.max(open, 0))

/** What a bill may still take of each source line, on top of what it has. */
export const openSkus = (world: World, kind: PurchaseKind, bill: Bill) =>
  sourcesOf(world, kind, bill).map(({ id, skuId, open }) => ({
    skuId, arrivalOrderDtlId: id, qty: Math.max(open - piecesOf(bill.lines.filter((line) => line.sourceDtlId === id)), 0),
  }))
