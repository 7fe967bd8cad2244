import { call } from '@/api'
import { BlockedError } from '@/components'
import type { ChosenDays } from '@/lists'
import { pageAddress } from '@/platform'
import { biBounds, dateTypeOf } from './bi'
import { mustBeOwn } from './ownShops'

/** What the pages about one shop are asked. A user may choose among his own shops. */
export interface ShopQuestion {
  days: ChosenDays
  shop: { id: number; name: string }
}

/** 1 is a day, 2 a longer time. */
export const dateTypeIdOf = (days: ChosenDays) => (days === 'today' || days === 'yesterday' ? 1 : 2)

/** Asks about one shop: its lock is that the shop is one of the user's own. */
export async function askShop<Answer>(
  method: string,
  { days, shop }: ShopQuestion,
  signal: AbortSignal,
  more: object = {},
) {
  // Without one, all would be meant.
  if (!(shop.id > 0)) throw new BlockedError(['Please_select_shop', '请选择店铺'], 'back', 'list')
  await mustBeOwn(shop.id)
  return call.post<Answer>(
    'report',
    `StoreEndManagement/${method}`,
    { shopId: shop.id, ...biBounds(days), dateTypeId: dateTypeIdOf(days), ...more },
    { signal },
  )
}

export const shopAddress = (route: string, { days, shop }: ShopQuestion) =>
  pageAddress(route, { shopName: shop.name, shopID: shop.id, parentTime: dateTypeOf(days) - 1, ...biBounds(days) })
