import type { OrderHeader } from '../order'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** An order's header, for the page that edits it alone; changed, it comes back. */
    setMainDataStorage: OrderHeader
    setMainDataBack: OrderHeader
  }
}
