import { call } from '@/api'
import type { StockAddress } from '@/bills/header'
import { defaultsFrom } from './terms'

/** Where a warehouse wants its goods, and who brings them; nothing where it has no usual address. */
export const addressOfStock = (StockId: number) =>
  defaultsFrom(async () => {
    const found = await call.get<{ basStockAddressBasic?: StockAddress[] }>(
      'basicPort',
      'StockManagement/GetStockDetailsById',
      { StockId, SkipCount: 0, MaxResultCount: 999 },
      { quiet: true },
    )
    const usual = found?.basStockAddressBasic?.find((address) => address.isDefault)
    if (!usual) return {}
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
    } = usual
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
