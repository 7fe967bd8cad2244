import type { Text } from '@/api'
import { customersOf, kept, type Scope } from '@/store'

const noOwnSupplier: Text = ['noOwnSupplier', '当前用户没有供应商']

/**
 * Texts for users who have to choose something on the launcher first, or who have nothing to choose there. For most users the
 * launcher chooses by itself.
 */
export const chooseFirst = {
  get shop(): Text {
    return kept.hasNoShop.get() ? ['noShop', '当前用户没有店铺'] : ['chooseShopFirst', '请先在首页选择店铺']
  },
  get customer(): Text {
    const user = kept.USER_INFO.get()
    if (customersOf(user).length) return ['chooseCustomerFirst', '请先在首页选择客户']
    return user?.userType === 3 && !user.contactId ? noOwnSupplier : ['noOwnCustomer', '当前用户没有客户']
  },
}

/** The message if the user has no supplier, shop or customer, because everybody's bills would be listed then. */
export function missingIn({ supplier, isStore, shop, isCustomer, fields }: Scope): Text | undefined {
  if (supplier && !supplier.id) return noOwnSupplier
  if (isStore && !shop) return chooseFirst.shop
  if (isCustomer && !fields.CustomersupplierId) return chooseFirst.customer
}

export const noWarehouse: Text = ['noOwnWarehouse', '当前用户没有仓库']

/** Like `missingIn`, for the records of warehouses. Some shops have no warehouse, and would see the records of all. */
export const missingStockIn = (scope: Scope): Text | undefined =>
  missingIn(scope) ?? (scope.isStore && !scope.shop?.stockId ? noWarehouse : undefined)

/** Like `missingIn`, for a shop's money, settings or till. A shop may have the same number as the user's warehouse. */
export const missingShopIn = (scope: Scope): Text | undefined =>
  missingIn(scope) ?? (scope.shop?.type ? ['onlyForShops', '仓库没有这项功能，请在首页切换到店铺'] : undefined)
