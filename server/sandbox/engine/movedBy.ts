import { dateOf, dayOf, startOf } from '../world/clock'
import type { World } from '../world'
import { customers } from '../world/customers'
import { suppliers } from '../world/suppliers'
import type { Bill, BillKind } from './kind'
import type { MovedBy } from './moves'
import { stockName } from './views'

const two = (part: number) => String(part).padStart(2, '0')

function partnerOf(world: World, { pageKey }: Pick<BillKind, 'pageKey'>, bill: Bill) {
  if (pageKey === 'transferOutOfStock') return stockName(world, bill.inStockId)
  if (pageKey === 'transferReceipt') return stockName(world, bill.outStockId)
  const others = [...suppliers(world), ...customers(world)] as { id: number; contactName: string }[]
  return others.find(({ id }) => id === Number(bill.supplierId || bill.customerId))?.contactName ?? ''
}

/** What the stock's journal keeps of a bill. */
export const movedBy = (world: World, kind: Pick<BillKind, 'pageKey'>, bill: Bill): MovedBy => ({
  billCode: bill.billCode,
  kind: kind.pageKey,
  partner: partnerOf(world, kind, bill),
  manualCode: String(bill.manualCode ?? ''),
})

/** The delivery that a shop gets on the morning of a day. */
export function deliveredTo(stockId: number, at: number): { by: MovedBy; at: number } {
  const day = dayOf(at)
  const { year, month, date } = dateOf(day)
  return {
    by: { billCode: `CR${year}${two(month)}${two(date)}${9000 + stockId}`, kind: 'purchaseStockIn' },
    at: startOf(day) + 8.5 * 3_600_000,
  }
}
