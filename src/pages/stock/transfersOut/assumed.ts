import { call } from '@/api'

/**
 * The tax-free warehouses of a shop. That they belong to the user's organisation is assumed, since the answer doesn't say it:
 * otherwise quick transfers between them are refused.
 */
export const taxFreeStocks = (ouId: number, shopId: number) =>
  call.post<{ stockId: number; stockName: string }[]>('basicPort', 'TaxFreeConfig/GetTaxFreeConfigStockByShops', {
    ouId,
    shopId,
  })
