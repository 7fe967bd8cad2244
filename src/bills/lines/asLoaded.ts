import type { BillHeader, BillKind } from '../bill/kind'
import type { BillLine } from './line'

/** Lines as their service has them, with what they begin with: by that a check or a save knows what a user has changed. */
export const asLoaded = <H extends BillHeader>(
  { qtyKey, amountKey }: Pick<BillKind<H>, 'qtyKey' | 'amountKey'>,
  lines: BillLine[],
): BillLine[] =>
  lines.map((line) => ({
    ...line,
    originQty: Number(line[qtyKey] ?? 0),
    ...(amountKey && { originAmount: Number(line[amountKey] ?? 0) }),
  }))
