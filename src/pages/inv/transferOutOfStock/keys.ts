import type { TransferHeader } from '@/bills'
import type { Parameters } from '@/api'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The header, for the page that shows all of it; changed, it comes back. */
    setInventoryPageStorage: { data: TransferHeader; isModifiable: boolean; defaParams: { systemParams: Parameters } }
    setInventoryPageBack: TransferHeader
  }
}
