import type { BillLine } from '@/bills'
import type { GoodsRow } from './terms'

export interface Brand {
  brandId: number
  brandName?: string
}

declare module '@/platform/storage' {
  interface StorageKeys {
    /** Whose goods an application may have: for the page that finds them. */
    groupPurchaseOuData: { ouId: number | ''; shopId: number | ''; ouName: string; shopName: string }
    groupsdGrouponReqBrand: Brand[]
    /** The lines that are looked at. */
    groupPurchaseCollectionData: BillLine[]
    /** Goods that were chosen for it. */
    groupPurchaseChosen: BillLine[]
    /** The product whose sizes are looked at, and how many of which were chosen. */
    groupPurchaseGoods: GoodsRow
    groupPurchaseDetails: { goods: GoodsRow; qty: number }
  }
}
