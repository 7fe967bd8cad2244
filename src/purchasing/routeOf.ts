import type { PurchaseHeader, PurchaseKind } from './kind'

/** From whom to whom goods go. */
export function routeOf({ isReturn }: PurchaseKind, bill: Pick<PurchaseHeader, 'supplierName' | 'stockName'>) {
  const route = [bill.supplierName, bill.stockName]
  return isReturn ? route.reverse() : route
}
