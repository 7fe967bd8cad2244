import type { Text } from '@/api'
import type { Scope } from '@/store'

/** What has to be chosen on the launcher first, which finds it by itself for most. */
export const chooseFirst = {
  shop: ['chooseShopFirst', '请先在首页选择店铺'],
  customer: ['chooseCustomerFirst', '请先在首页选择客户'],
} satisfies Record<string, Text>

/** Without his shop or customer a user would see everybody's bills. */
export function missingIn({ isStore, shop, isCustomer, fields }: Scope): Text | undefined {
  if (isStore && !shop) return chooseFirst.shop
  if (isCustomer && !fields.CustomersupplierId) return chooseFirst.customer
}
