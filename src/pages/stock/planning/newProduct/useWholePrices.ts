import { call } from '@/api'
import type { Bill } from '@/bills/bill'
import { patch } from '@/common'
import { withQty, type NewProductHeader } from './newProductOrder'

interface WholePrice {
  skuId: number
  wholePrice?: number | null
  price: number
}

/** The prices that the shop is charged. They are loaded in the background, and a save waits for them. */
export function useWholePrices(bill: Bill<NewProductHeader>) {
  /** Whether the prices of the present lines have been loaded. */
  let priceRequest = Promise.resolve(false)

  async function loadPrices() {
    const { version, header } = bill
    const newestPriceProductDto = bill.lines
      .filter((line) => line.rowStatus !== 'del')
      .map(({ skuId }) => ({ id: skuId }))
    try {
      const body = { OuId: header.ouId, OpAreaId: header.opareaId, ShopId: header.shopId, newestPriceProductDto }
      const priceRows = await call.post<WholePrice[] | null>('mcOuPrice', 'Price/GetWholePrice', body, {
        quiet: true,
        timeout: 10_000,
      })
      const prices = new Map(priceRows?.map((row) => [row.skuId, row.wholePrice ?? row.price]))
      // The lines may have been saved and loaded anew meanwhile.
      if (version !== bill.version) return false
      for (const line of bill.lines)
        if (prices.has(line.skuId)) patch(line, withQty({ ...line, price: prices.get(line.skuId) }, Number(line.qty)))
      return true
    } catch (error) {
      console.error(error)
      return false
    }
  }

  return {
    handleGetWholePrice: () => void (priceRequest = loadPrices()),
    /**
     * Requests the prices again if a reload or a failure has interrupted that, also for lines that were saved without one.
     * Returns false if prices are missing because they couldn't be loaded.
     */
    async haveCome() {
      const isKnown = await priceRequest
      const isMissing = bill.lines.some((line) => line.rowStatus !== 'del' && !Number(line.price))
      return isKnown || !isMissing || !bill.isModifiable || (priceRequest = loadPrices())
    },
  }
}
