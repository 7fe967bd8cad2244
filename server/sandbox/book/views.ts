import type { Sums } from './sums'

export const yuan = (cents: number) => Math.round(cents) / 100
/** What is nothing's part is 0. Half a digit is a whole one: 282.90 by four are 70.73, though binary numbers have a little less. */
export const quotient = (part: number, whole: number, digits = 4) =>
  whole ? Math.round(Number(((part / whole) * 10 ** digits).toFixed(6))) / 10 ** digits : 0

/** Growth as a fraction. Over nothing there is none. */
export const growth = (now: number, before: number) => (before > 0 ? quotient(now - before, before) : null)

/** Averages of a bill and a piece, in yuan; pieces to a bill; the part of the list price that was paid. */
export const perBill = ({ amount, bills }: Sums) => quotient(amount / 100, bills, 2)
export const perPiece = ({ amount, qty }: Sums) => quotient(amount / 100, qty, 2)
export const piecesOfBill = ({ qty, bills }: Sums) => quotient(qty, bills)
export const discountOf = ({ amount, listAmount }: Sums) => quotient(amount, listAmount)
