import { call, remember } from '@/api'

interface Priced {
  skuId: number
}

/** Whether this chain has a price system. */
const isPriceSystemEnabled = remember(
  async (SystemCode: string) =>
    !!(await call.get<unknown[]>('basicPort', 'SysSystemManagement/GetAllList', { Type: 0, SystemCode }))?.length,
)

/** Puts the prices of the chain's price system into the lines, where there is one. `key` names another field for them. */
export async function retailPriceHandler(
  target: number | '' | { ouId: number | ''; key: string },
  ...lists: Priced[][]
) {
  if (!(await isPriceSystemEnabled('MC'))) return
  const { ouId, key } = typeof target === 'object' ? target : { ouId: target, key: 'retailPrice' }
  const lines = lists.flat() as (Priced & Record<string, unknown>)[]
  for (let start = 0; start < lines.length; start += 100) {
    const newestPriceProductDto = lines
      .slice(start, start + 100)
      .map((line) => ({ id: line.skuId, isUnitEnabled: false }))
    const priceRows = await call.post<{ skuId: number; retailPrice: number }[]>('mcOuPrice', 'Price/GetRetailPrice', {
      ouId,
      seachProductType: 0,
      queryProjectPrice: false,
      newestPriceProductDto,
    })
    const prices = new Map((priceRows ?? []).map((row) => [row.skuId, row.retailPrice]))
    for (const line of lines) line[key] = prices.get(line.skuId) ?? line[key]
  }
}
