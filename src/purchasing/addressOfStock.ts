import { call, useTexts } from '@/api'
import type { StockAddress } from '@/bills/header'
import { toast } from '@/platform'
import type { PurchaseHeader } from './kind'
import { defaultsFrom } from './terms'

/** Where a warehouse wants its goods, and who brings them; nothing where it has no usual address. */
export const addressOfStock = (StockId: number) =>
  defaultsFrom(async () => {
    const details = await call.get<{ basStockAddressBasic?: StockAddress[] }>(
      'basicPort',
      'StockManagement/GetStockDetailsById',
      { StockId, SkipCount: 0, MaxResultCount: 999 },
      { quiet: true },
    )
    const usualAddress = details?.basStockAddressBasic?.find((address) => address.isDefault)
    if (!usualAddress) return {}
    const {
      adAreaLevel1,
      adAreaLevel2,
      adAreaLevel3,
      completeAddress,
      logisticsCompanyId,
      logisticsCompanyName,
      moblie,
      contactPerson,
      transportMethodId,
      transportMethodName,
    } = usualAddress
    return {
      adAreaLevel1,
      adAreaLevel2,
      adAreaLevel3,
      completeAddress,
      logisticsId: logisticsCompanyId,
      logisticsName: logisticsCompanyName,
      phone: moblie,
      contactPerson,
      transportMethodId,
      transportMethodName,
    }
  })

/**
 * If a partner or a warehouse has no usual address, the former one stays in the fields. The user is told, and won't
 * take it for the new one.
 */
export function tellAddressStays(
  name: unknown,
  defaults: Partial<PurchaseHeader>,
  { completeAddress }: PurchaseHeader,
) {
  if (completeAddress && !('completeAddress' in defaults))
    toast(useTexts('ShopTools')('noUsualAddress', '{0} 没有默认地址，收货地址还是原来的，请核对', String(name)))
  return defaults
}
