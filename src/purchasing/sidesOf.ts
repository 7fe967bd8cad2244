import type { PurchaseHeader, PurchaseKind } from './kind'

/** From whom to whom goods go. */
export function sidesOf({ isReturn }: PurchaseKind, bill: Pick<PurchaseHeader, 'supplierName' | 'stockName'>) {
  const route = [bill.supplierName, bill.stockName]
  return isReturn ? route.reverse() : route
}
