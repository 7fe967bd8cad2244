import type { Order } from '../till/orders'
import type { Sku } from '../world/goods'
import type { Branch } from '../world/branches'

export interface SoldLine {
  sku: Sku
  /** Negative for returned goods. */
  qty: number
  /** What was paid for it in cents, less coupons and points. */
  amount: number
  /** The clerk who has sold it, if it isn't the bill's clerk. */
  clerkId?: number
}

/** One bill of a shop. */
export interface Sale {
  shop: Branch
  /** The number of the bill in its day. */
  number: number
  at: number
  /** 0 without a clerk. */
  clerkId: number
  memberId: number
  /** Whether the buyer became a member on this day. */
  isNewMember: boolean
  /** Whether the bill only has returned goods. */
  isReturn: boolean
  lines: SoldLine[]
  /** The payment method of a bill of the book. */
  methodId: number
  /** The till's order. */
  order?: Order
}

/** The clerk who has sold a line; 0 without one. */
export const clerkOf = ({ clerkId }: Sale, line: SoldLine) => line.clerkId ?? clerkId

/** Splits a bill by the clerks who have sold its lines. */
export function partsByClerk(sale: Sale): Sale[] {
  const clerks = [...new Set(sale.lines.map((line) => clerkOf(sale, line)))]
  if (clerks.length < 2) return [sale]
  return clerks.map((clerkId) => {
    const lines = sale.lines.filter((line) => clerkOf(sale, line) === clerkId)
    return { ...sale, clerkId, lines, isReturn: lines.every(({ qty }) => qty < 0) }
  })
}
