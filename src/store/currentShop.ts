import { kept, type CurrentShop } from './kept'
import { perUser } from './perUser'
import { logout } from './state'

/** A shop as the back end lists it. */
export interface Shop {
  id: number
  shopName: string
  shopCode: string
  shopWorkPropertyid?: number
  customerSupplierId?: number
  stockId?: number
  stockName?: string
  /** 0 for a shop, otherwise a warehouse. */
  type?: number | string
  memberOuId?: number
  memberOuName?: string
}

/** The shop that the store user works for now. */
export const currentShop = perUser(() => kept.CurrentShop.get())

/**
 * Makes a shop the current one everywhere, and signs out the till of the shop before it. Its type is only noted when the user
 * picked it from a list; that of a warehouse always, since a shop may have its number.
 */
export function setCurrentShop(shop: Shop, { picked }: { picked: boolean }) {
  const record: CurrentShop = {
    id: shop.id,
    name: shop.shopName,
    code: shop.shopCode,
    shopWorkPropertyid: shop.shopWorkPropertyid,
    customerSupplierId: shop.customerSupplierId,
    stockId: shop.stockId,
    stockName: shop.stockName,
    ...((picked || Number(shop.type)) && { type: Number(shop.type) }),
  }
  kept.CurrentShop.set(record)
  kept.CurrentShopID.set(Number(shop.id))
  kept.CurrentShopName.set(shop.shopName)
  kept.CurrentShopOuMember.set(shop.memberOuId)
  kept.MemberCenterOuID.set(shop.memberOuId)
  kept.CurrentShopOuMemberName.set(shop.memberOuName)
  currentShop.value = record
  const till = kept.posLogin.get()
  if (till && (Number(shop.type) || Number(till.shopID) !== Number(shop.id))) logout()
}

/** The user works there no longer. */
export function forgetCurrentShop() {
  for (const value of [
    kept.CurrentShop,
    kept.CurrentShopID,
    kept.CurrentShopName,
    kept.CurrentShopOuMember,
    kept.MemberCenterOuID,
    kept.CurrentShopOuMemberName,
  ])
    value.remove()
  currentShop.value = undefined
}

/** The place of the current shop in a list, or -1. Shops and warehouses are numbered apart, so one of each may have the same id. */
export const currentShopIndex = (shops: readonly Shop[]) =>
  shops.findIndex(({ id, type }) => {
    const current = currentShop.value
    // Not every service names the type: then it is stored as null.
    return id === current?.id && (current.type === undefined || (Number(type) || 0) === (current.type || 0))
  })
