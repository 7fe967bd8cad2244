import { BlockedError } from '@/components'
import { chooseFirst } from '@/lists'
import { kept, useScope } from '@/store'

/** The shop that was chosen on the launcher. Pages about a partner's own money always use it. */
export function currentShop() {
  const { ouId, isStore } = useScope()
  const shop = kept.CurrentShop.get()
  const shopId = Number(shop?.id) || 0
  // Only a shop's own users can choose one there.
  const missing = isStore
    ? new BlockedError(chooseFirst.shop)
    : new BlockedError(['shopUsersOnly', '这里是店铺自己的账户，请用店铺账号登录查看'], 'back')
  return { ouId, shopId, shopName: shop?.name ?? '', missing: shopId ? undefined : missing }
}
