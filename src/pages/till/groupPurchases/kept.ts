import { stored } from '@/platform'
import type { GoodsRow, GroupLine } from './terms'

export interface Brand {
  brandId: number
  brandName?: string
}

/** The organisation and shop whose goods an application may have, for the page that finds them. */
export const groupPurchaseOuData = stored<{ ouId: number | ''; shopId: number | ''; ouName: string; shopName: string }>(
  'groupPurchaseOuData',
  { in: 'session', until: 'signOut' },
)
export const groupsdGrouponReqBrand = stored<Brand[]>('groupsdGrouponReqBrand', { in: 'session', until: 'signOut' })
/** The lines that the user is looking at. */
export const groupPurchaseCollectionData = stored<GroupLine[]>('groupPurchaseCollectionData', {
  in: 'session',
  until: 'signOut',
})
/** The goods that were chosen for the application. */
export const groupPurchaseChosen = stored<GroupLine[]>('groupPurchaseChosen', { in: 'session', until: 'signOut' })
/** The product whose sizes are shown, and the chosen size with its quantity. */
export const groupPurchaseGoods = stored<GoodsRow>('groupPurchaseGoods', { in: 'session', until: 'signOut' })
export const groupPurchaseDetails = stored<{ goods: GoodsRow; qty: number }>('groupPurchaseDetails', {
  in: 'session',
  until: 'signOut',
})
