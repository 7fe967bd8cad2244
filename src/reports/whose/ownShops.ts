import { call } from '@/api'
import { BlockedError } from '@/components'
import { kept } from '@/store'
import { asker, placeMissing } from './asker'

export interface ReportShop {
  id: number
  shopName: string
  shopCode?: string
}
let cache: { whose: string; shops: Promise<ReportShop[]> } | undefined

const allShops = async (customerSupplierId: number) =>
  (
    await call.post<{ items?: ReportShop[] }>('basicPort', 'ShopManagement/GetAllForSelect', {
      customerSupplierId,
      skipCount: 0,
      maxResultCount: 9999,
    })
  ).items ?? []

async function load() {
  const { isStore, isCustomer, customerId } = asker()
  // Without a customer id, the list would contain everybody's shops.
  if (isCustomer) return customerId ? allShops(customerId) : []
  const userShops = (await call.get<ReportShop[] | null>('basicPort', 'ShopManagement/GetCurrentUserShop')) ?? []
  return userShops.length || isStore ? userShops : allShops(0)
}

/** The shops whose figures a user may see individually: the user's own, those of the customer, or all. Cached. */
export function ownShops() {
  const whose = [kept.userId.get(), asker().customerId, kept.aliToken.get()].join()
  if (cache?.whose !== whose) {
    const entry = (cache = { whose, shops: load() })
    entry.shops.catch(() => cache === entry && (cache = undefined))
  }
  return cache.shops
}

/**
 * The given shops, as far as they belong to the user; all of the user's shops when none is given. The office may ask about
 * any.
 */
export async function ownShopIdsAmong(shopIds: number[]) {
  const { isStore, isCustomer, shop } = asker()
  if (!isStore && !isCustomer) return shopIds
  const missing = placeMissing()
  if (missing) throw new BlockedError(missing)
  const ownIds = shop ? [shop.id] : (await ownShops()).map(({ id }) => id)
  const allowedIds = shopIds.length && isCustomer ? ownIds.filter((id) => shopIds.includes(id)) : ownIds
  // An empty list would mean everybody's shops.
  if (!allowedIds.length) throw new BlockedError(['noShop', '当前用户没有店铺'], 'back')
  return allowedIds
}

/** Throws when the shop isn't one of the user's own, wherever its id came from. */
export async function mustBeOwn(shopId: number) {
  const { isStore, isCustomer, shop } = asker()
  if ((!isStore && !isCustomer) || shop?.id === shopId) return
  if (!(await ownShops()).some(({ id }) => id === shopId))
    throw new BlockedError(['notYourShop', '您不能查看该店铺'], 'back')
}
