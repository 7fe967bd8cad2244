import type { Parameters } from '@/api'
import type { TransferHeader } from '@/bills'
import { storage } from '@/platform'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The header, for the page that shows all of it; changed, it comes back. */
    setInventoryPageStorage: { data: TransferHeader; isModifiable: boolean; defaParams: { systemParams: Parameters } }
    setInventoryPageBack: TransferHeader
  }
}
storage.place('session', 'setInventoryPageStorage', 'setInventoryPageBack')
