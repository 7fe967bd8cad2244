import type { Parameters } from '@/api'
import type { BillHeader } from '@/bills'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** A bill's header, for the page that shows all of it; changed, it comes back. */
    invModifyData: { dataModel: BillHeader; systemParams: Parameters }
    invModifyResult: BillHeader
  }
}
