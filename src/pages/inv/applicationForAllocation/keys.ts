import type { RequestHeader } from './request'
import type { Parameters } from '@/api'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The header, for the page that shows all of it; changed, it comes back. */
    setApplicationMainDataStorage: {
      data: RequestHeader
      isModifiable: boolean
      defaParams: {
        from: string
        /** The other side is the shop's one partner. */
        ifShopQueryAssignment: boolean
        systemParams: Parameters
      }
    }
    setApplicationMainDataBack: RequestHeader
  }
}
