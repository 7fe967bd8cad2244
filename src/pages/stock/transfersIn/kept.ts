import type { BillLine } from '@/bills/lines'
import { stored } from '@/platform'

/** For the page that shows what did not arrive as it was sent. */
export interface QtyTips {
  id: number
  message: string
  notEqualData: BillLine[]
  /** The page on which the receipt is completed with the goods that have arrived, for users who may open it. */
  scanAddress?: string
}

export const transferReceiptQtyTips = stored<QtyTips>('transferReceiptQtyTips', { in: 'session', until: 'signOut' })
