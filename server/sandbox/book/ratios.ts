import type { Sums } from './sums'

export const yuan = (cents: number) => Math.round(cents) / 100
/** A quotient, or 0 if the divisor is 0. The small term corrects binary rounding: a quarter of 282.90 is 70.73. */
export const quotient = (part: number, whole: number, digits = 4) =>
  whole ? Math.round(Number(((part / whole) * 10 ** digits).toFixed(6))) / 10 ** digits : 0

/** Growth as a fraction; null if there was nothing before. */
export const growth = (now: number, before: number) => (before > 0 ? quotient(now - before, before) : null)

/** The average amount of a bill and of a piece in yuan, the pieces of a bill, and the part of the list price that was paid. */
export const perBill = ({ amount, bills }: Sums) => quotient(amount / 100, bills, 2)
export const perPiece = ({ amount, qty }: Sums) => quotient(amount / 100, qty, 2)
export const piecesOfBill = ({ qty, bills }: Sums) => quotient(qty, bills)
export const discountOf = ({ amount, listAmount }: Sums) => quotient(amount, listAmount)
