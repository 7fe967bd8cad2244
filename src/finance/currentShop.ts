import { BlockedError } from '@/components'
import { missingShopIn } from '@/lists'
import { kept, useScope } from '@/store'

/** The shop that was chosen on the launcher. Pages about a partner's own money always use it. */
export function currentShop() {
  const scope = useScope()
  const shop = kept.CurrentShop.get()
  const shopId = Number(shop?.id) || 0
  // Only users who work in a shop can choose one, so others are told that this page isn't for them.
  const lacking = scope.isStore && missingShopIn(scope)
  const others = new BlockedError(['shopUsersOnly', '这里是店铺自己的账户，请用店铺账号登录查看'], 'back')
  const missing = lacking ? new BlockedError(lacking) : shopId ? undefined : others
  return { ouId: scope.ouId, shopId, shopName: shop?.name ?? '', missing }
}
