import type { Candidate } from './kept'
import { sourceOf, type SaleKind } from './kinds'
import { withQty, type Priced } from './prices'
import type { SaleLine } from './saleLine'

const wholeQty = (kind: SaleKind, line: Candidate) => Number(line[sourceOf(kind).qtyKey] ?? 0)
/**
 * The quantity of a source line that can be carried over, if the back end gives it: the quantity that is still open or,
 * for a return, the quantity that has left.
 */
export const knownOpenQty = (kind: SaleKind, line: Candidate) =>
  kind.sourceQty ? line[kind.sourceQty] : sourceOf(kind).openOf?.(line as Partial<SaleLine>)
/** The quantity that can be carried over, by default all of the line. */
export const openQty = (kind: SaleKind, line: Candidate) => Number(knownOpenQty(kind, line) ?? wholeQty(kind, line))

/** Chosen lines of a source as lines of a bill, with the quantity that is left of them and with their prices. */
export const linesFromSource = (kind: SaleKind, bill: Priced, chosen: Candidate[]): SaleLine[] =>
  chosen.map((row) => {
    const line: SaleLine = {
      ...(row as unknown as SaleLine),
      id: 0,
      dtlId: row.id,
      sbillNo: row.billCode,
      sbillSeq: row.seq,
      barcode: row.barCode!,
    }
    const qty = openQty(kind, row)
    // A whole line keeps its amount: that was agreed on for all pieces together, and may be no multiple of a price.
    const isWhole = qty === wholeQty(kind, row) && !!Number(row.orgTaxSettlementAmount)
    return isWhole ? { ...line, [kind.qtyKey]: qty } : withQty(kind, bill, line, qty)
  })
