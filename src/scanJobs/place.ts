import { scanWarehouse, type ScanWarehouse } from '@/scan'
import type { SourceBill } from './kind'

/** The warehouse of the bill, whichever the user scans in by default: that one serves where the bill names none. */
export const warehouseOf = ({ stockId, stockName }: SourceBill): ScanWarehouse =>
  stockId ? { stockId, stockName } : scanWarehouse()
