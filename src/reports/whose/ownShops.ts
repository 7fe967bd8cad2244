import { call } from '@/api'
import { BlockedError } from '@/components'
import { kept } from '@/store'
import { asker, placeMissing } from './asker'

export interface ReportShop {
  id: number
  shopName: string
  shopCode?: string
}
let known: { whose: string; shops: Promise<ReportShop[]> } | undefined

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
  const own = (await call.get<ReportShop[] | null>('basicPort', 'ShopManagement/GetCurrentUserShop')) ?? []
  return own.length || isStore ? own : allShops(0)
}

/** The shops whose figures a user may see individually: the user's own, those of the customer, or all. Cached. */
export function ownShops() {
  const whose = [kept.userId.get(), asker().customerId, kept.aliToken.get()].join()
  if (known?.whose !== whose) {
    const asked = (known = { whose, shops: load() })
    asked.shops.catch(() => known === asked && (known = undefined))
  }
  return known.shops
}

/**
 * The given shops, as far as they belong to the user; all of the user's shops when none is given. The office may ask about
 * any.
 */
export async function ownAmong(asked: number[]) {
  const { isStore, isCustomer, shop } = asker()
  if (!isStore && !isCustomer) return asked
  const missing = placeMissing()
  if (missing) throw new BlockedError(missing)
  const own = shop ? [shop.id] : (await ownShops()).map(({ id }) => id)
  const meant = asked.length && isCustomer ? own.filter((id) => asked.includes(id)) : own
  // An empty list would mean everybody's shops.
  if (!meant.length) throw new BlockedError(['noShop', '当前用户没有店铺'], 'back')
  return meant
}

/** Throws when the shop isn't one of the user's own, wherever its id came from. */
export async function mustBeOwn(shopId: number) {
  const { isStore, isCustomer, shop } = asker()
  if ((!isStore && !isCustomer) || shop?.id === shopId) return
  if (!(await ownShops()).some(({ id }) => id === shopId))
    throw new BlockedError(['notYourShop', '您不能查看该店铺'], 'back')
}
