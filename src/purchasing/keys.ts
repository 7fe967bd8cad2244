import type { PurchaseHeader } from './kind'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** A bill's header, for the page that shows all of it; confirmed, it comes back. */
    purchaseHeader: { header: PurchaseHeader; hasLines: boolean; isOpen: boolean; keepsDept: boolean }
    purchaseHeaderResult: PurchaseHeader
    /** The bill to which lines of others are added; without one a new bill is made of them. */
    purchaseTarget: PurchaseHeader
    /** Lines were added from a source. */
    refreshDetailStatus: boolean
  }
}
