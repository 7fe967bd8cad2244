import { storage } from '@/platform'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The warehouse that users without a shop scan in: of the device, not of the user. */
    SCAN_DEFAULT_WAREHOUSE_ID: string
    SCAN_DEFAULT_WAREHOUSE_NAME: string
  }
}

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
