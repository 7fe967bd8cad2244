/**
 * Purchasing: orders, arrivals, stock-ins and returns. One table for each kind of bill (`kinds/`) has its differences.
 * All kinds share the same pages, which use `useBill` of `@/bills/bill`.
 */
export type { PurchaseHeader, PurchaseKey, PurchaseKind } from './kind'
export { purchaseHeader, purchaseHeaderResult, purchaseTarget, refreshDetailStatus } from './kept'
export { kindOf } from './kinds'
export { missingField } from './checks'
export { nameOf, pagesOf } from './pagesOf'
export { people, purchaseFilter, restrict } from './listFilters'
export { withoutNameFields, named, type Query } from './listQuery'
export { sidesOf } from './sidesOf'
export { purchasePrices } from './purchaseBill'
export { purchaseList } from './purchaseList'
export { sourceList } from './sourceList'
export { useGoodsEntry, type GoodsEntry } from './useGoodsEntry'
export { useHeaderRows } from './useHeaderRows'
export { useNeighbours } from './useNeighbours'
export { usePurchase, type Purchase } from './usePurchase'
export { usePurchaseReview } from './usePurchaseReview'
