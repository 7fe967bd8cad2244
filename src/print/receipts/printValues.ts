import { dateText } from '@/common'
import { state } from '@/store'
import type { PrintValues } from '../paper/template'

/** An order as `SdPosOrder/GetOrderPrintValue` gives it for its papers. */
export interface OrderPrintValue extends PrintValues {
  billCode: string
  billDate?: string
  detailList: PrintValues[]
}

const date = (value: unknown, pattern: string) => (value ? dateText(String(value), pattern) : '')

/** The order's values with those of the shop. */
export function completed(item: OrderPrintValue): OrderPrintValue {
  const shop = state.otherStoreInformation ?? {}
  const { shopName, organizationName: ouName } = state.posLogin ?? {}
  return {
    ...item,
    availableIntegral: item.availableIntegral || 0,
    billDate: date(item.billDate, 'Y-m-d H:i:s'),
    ...(!!item.printTime && { printTime: date(item.printTime, 'Y-m-d H:i:s') }),
    shopName,
    ouName,
    shopAddress: shop.shopAddress,
    shopPhone: shop.phone,
    shopMobile: shop.mobile,
    shopFullname: shop.shopFullname,
    openingDate: date(shop.openingDate, 'Y-m-d'),
  }
}
