import { scanWarehouse, type ScanWarehouse } from '@/scan'
import type { SourceBill } from './kind'

/** The bill's own warehouse, or the one in which the user scans by default if the bill names none. */
export const warehouseOf = ({ stockId, stockName }: SourceBill): ScanWarehouse =>
  stockId ? { stockId, stockName } : scanWarehouse()
