import { storage } from '@/platform'

export interface ScanWarehouse {
  stockId: number
  stockName: string
}

/** Store users scan in their shop's warehouse; all others choose one in the scan settings. */
export const scansInShop = () => Number(storage.get('platformType')) === 2

/** The warehouse to scan in. Without an id or a name there is none yet: the user has to choose one first. */
export function scanWarehouse(): ScanWarehouse {
  if (scansInShop()) {
    const shop = storage.get('CurrentShop')
    return { stockId: shop?.stockId ?? 0, stockName: shop?.stockName ?? '' }
  }
  return {
    stockId: Number(storage.get('SCAN_DEFAULT_WAREHOUSE_ID') || 0),
    stockName: storage.get('SCAN_DEFAULT_WAREHOUSE_NAME') ?? '',
  }
}
