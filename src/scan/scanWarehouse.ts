import { kept } from '@/store'
import { defaultWarehouse } from './kept'

export interface ScanWarehouse {
  stockId: number
  stockName: string
}

/** Whether the user scans in a shop's warehouse. All others choose a warehouse in the scan settings. */
export const scansInShop = () => Number(kept.platformType.get()) === 2

/** The warehouse to scan in. Without an id or a name there is none yet, and the user has to choose one. */
export function scanWarehouse(): ScanWarehouse {
  if (scansInShop()) {
    const shop = kept.CurrentShop.get()
    return { stockId: shop?.stockId ?? 0, stockName: shop?.stockName ?? '' }
  }
  return {
    stockId: Number(defaultWarehouse.id.get() || 0),
    stockName: defaultWarehouse.name.get() ?? '',
  }
}
