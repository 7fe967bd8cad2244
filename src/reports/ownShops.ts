import { call } from '@/api'
import { BlockedError } from '@/components'
import { kept } from '@/store'
import { asker, placeMissing } from './asker'

export interface ReportShop {
  id: number
  shopName: string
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
  // Of nobody in particular would be everybody's.
  if (isCustomer) return customerId ? allShops(customerId) : []
  const own = (await call.get<ReportShop[] | null>('basicPort', 'ShopManagement/GetCurrentUserShop')) ?? []
  return own.length || isStore ? own : allShops(0)
}

/** The shops whose figures a user may read one by one: his own, those of his customer, or all. Asked for once. */
export function ownShops() {
  const whose = [kept.userId.get(), asker().customerId, kept.aliToken.get()].join()
  if (known?.whose !== whose) {
    const asked = (known = { whose, shops: load() })
    asked.shops.catch(() => known === asked && (known = undefined))
  }
  return known.shops
}

/** Of the shops that are asked about the user's own; all of his where none is named. The office asks about any. */
export async function ownAmong(asked: number[]) {
  const { isStore, isCustomer, shop } = asker()
  if (!isStore && !isCustomer) return asked
  const missing = placeMissing()
  if (missing) throw new BlockedError(missing)
  const own = shop ? [shop.id] : (await ownShops()).map(({ id }) => id)
  const meant = asked.length && isCustomer ? own.filter((id) => asked.includes(id)) : own
  // Without any, the question would be about everybody.
  if (!meant.length) throw new BlockedError(['noShop', '当前用户没有店铺'], 'back')
  return meant
}

/** Refuses another's shop, whichever way it got into the question. */
export async function mustBeOwn(shopId: number) {
  const { isStore, isCustomer, shop } = asker()
  if ((!isStore && !isCustomer) || shop?.id === shopId) return
  if (!(await ownShops()).some(({ id }) => id === shopId))
    throw new BlockedError(['notYourShop', '您不能查看该店铺'], 'back')
}
