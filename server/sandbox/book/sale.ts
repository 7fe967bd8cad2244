import type { Order } from '../till/orders'
import type { Sku } from '../world/goods'
import type { Branch } from '../world/branches'

export interface SoldLine {
  sku: Sku
  /** Below zero for what came back. */
  qty: number
  /** What was paid for it in cents, less coupons and points. */
  amount: number
  /** Who has sold it, where that may be another clerk than the bill's. */
  clerkId?: number
}

/** One bill of a shop. */
export interface Sale {
  shop: Branch
  /** Its place in the day. */
  number: number
  at: number
  /** 0 where nobody is named. */
  clerkId: number
  memberId: number
  /** The buyer has become a member on this day. */
  isNewMember: boolean
  /** Only takes goods back. */
  isReturn: boolean
  lines: SoldLine[]
  /** Of the till's payment methods, the one by which a bill of the book was paid. */
  methodId: number
  /** As the till has it. */
  order?: Order
}

/** Who has sold a line; 0 where nobody is named. */
export const clerkOf = ({ clerkId }: Sale, line: SoldLine) => line.clerkId ?? clerkId

/** What each clerk has sold of a bill. */
export function partsOf(sale: Sale): Sale[] {
  const clerks = [...new Set(sale.lines.map((line) => clerkOf(sale, line)))]
  if (clerks.length < 2) return [sale]
  return clerks.map((clerkId) => {
    const lines = sale.lines.filter((line) => clerkOf(sale, line) === clerkId)
    return { ...sale, clerkId, lines, isReturn: lines.every(({ qty }) => qty < 0) }
  })
}
