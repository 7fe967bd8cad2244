import { call } from '@/api'
import { BlockedError } from '@/components'
import type { ChosenDays } from '@/lists'
import { pageAddress } from '@/platform'
import { biBounds, dateTypeOf } from './bi'
import { mustBeOwn } from '../whose/ownShops'

/** The question of the pages about one shop. Users can choose among their own shops. */
export interface ShopQuestion {
  days: ChosenDays
  shop: { id: number; name: string }
}

/** 1 for a day, 2 for a longer period. */
export const dateTypeIdOf = (days: ChosenDays) => (days === 'today' || days === 'yesterday' ? 1 : 2)

/** Requests figures about one shop, after checking that it is one of the user's own. */
export async function askShop<Answer>(
  method: string,
  { days, shop }: ShopQuestion,
  signal: AbortSignal,
  more: object = {},
) {
  // Without an id, the answer would be about all shops.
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
