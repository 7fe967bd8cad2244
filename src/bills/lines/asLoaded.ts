import type { BillHeader, BillKind } from '../bill/kind'
import type { BillLine } from './line'

/**
 * Lines as the service returned them, with their initial quantities and amounts. A check or a save compares these with
 * the current values to find the user's changes.
 */
export const asLoaded = <H extends BillHeader>(
  { qtyKey, amountKey }: Pick<BillKind<H>, 'qtyKey' | 'amountKey'>,
  lines: BillLine[],
): BillLine[] =>
  lines.map((line) => ({
    ...line,
    originQty: Number(line[qtyKey] ?? 0),
    ...(amountKey && { originAmount: Number(line[amountKey] ?? 0) }),
  }))
