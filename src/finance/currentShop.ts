import type { Text } from '@/api'
import { kept, useScope } from '@/store'

/** The shop that was chosen on the launcher, for whoever it is. Pages about a partner's own money know no other. */
export function currentShop() {
  const { ouId, isStore } = useScope()
  const shop = kept.CurrentShop.get()
  // Only a shop's own users find one to choose there.
  const missing: Text = isStore
    ? ['chooseShopFirst', '请先在首页选择店铺']
    : ['shopUsersOnly', '这里是店铺自己的账户，请用店铺账号登录查看']
  return { ouId, shopId: Number(shop?.id) || 0, shopName: shop?.name ?? '', missing }
}
