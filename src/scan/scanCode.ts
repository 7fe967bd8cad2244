import { call } from '@/api'

/** Where the reception is bad, whoever scans must soon hear how a piece stands (ms). */
export const scanPatience = 15_000

/** Goods as the back end reads them off a code. */
export interface ScannedSku {
  skuId: number
  skuCode: string
  barcode: string
  productName?: string
  /** The code names a batch of them, or one piece. */
  batchNo?: string
  productUniqueCode?: string
  /** Each piece has a code of its own, and counts by that alone. */
  uniqueMgt?: boolean
}

interface Question {
  skuCode: string
  outOuId: number
  inOuId?: number | ''
  /** Where a single piece may be: 2 is in stock. */
  inventoryStatus: number[]
  stockId?: number
}

/** Asks what a code names. */
export const scanCode = (question: Question) =>
  call.post<ScannedSku | null>('basicPort', 'SkuManagement/ScanCode', question, { timeout: scanPatience })
