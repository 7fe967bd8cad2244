import { shallowRef } from 'vue'
import { storage } from '@/platform'
import type { CurrentShop } from './keys'

/** A shop as the back end lists it. */
export interface Shop {
  id: number
  shopName: string
  shopCode: string
  shopWorkPropertyid?: number
  customerSupplierId?: number
  stockId?: number
  stockName?: string
  /** 0 a shop, else a warehouse. */
  type?: number | string
  memberOuId?: number
  memberOuName?: string
}

/** The shop that the store user works for now. */
export const currentShop = shallowRef<CurrentShop | undefined>(storage.get('CurrentShop'))

/** Makes a shop the current one everywhere. Only a shop that the user picked carries its type. */
export function setCurrentShop(shop: Shop, { picked }: { picked: boolean }) {
  const record: CurrentShop = {
    id: shop.id,
    name: shop.shopName,
    code: shop.shopCode,
    shopWorkPropertyid: shop.shopWorkPropertyid,
    customerSupplierId: shop.customerSupplierId,
    stockId: shop.stockId,
    stockName: shop.stockName,
    ...(picked && { type: Number(shop.type) }),
  }
  storage.set('CurrentShop', record)
  storage.set('CurrentShopID', Number(shop.id))
  storage.set('CurrentShopName', shop.shopName)
  storage.set('CurrentShopOuMember', shop.memberOuId)
  storage.set('MemberCenterOuID', shop.memberOuId)
  storage.set('CurrentShopOuMemberName', shop.memberOuName)
  currentShop.value = record
}
