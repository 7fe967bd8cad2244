import type { Scope } from '@/store'
import type { Text } from '@/api'

/** Without his shop or customer a user would see everybody's bills. The launcher finds it, or asks. */
export function missingIn({ isStore, shop, isCustomer, fields }: Scope): Text | undefined {
  if (isStore && !shop) return ['chooseShopFirst', '请先在首页选择店铺']
  if (isCustomer && !fields.CustomersupplierId) return ['chooseCustomerFirst', '请先在首页选择客户']
}
