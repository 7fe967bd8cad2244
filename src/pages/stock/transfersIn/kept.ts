import type { BillLine } from '@/bills/lines'
import { stored } from '@/platform'

/** For the page that shows what did not arrive as it was sent. */
export interface QtyTips {
  id: number
  message: string
  notEqualData: BillLine[]
  /** The page that closes the receipt with what has come, for users who may go there. */
  scanAddress?: string
}

export const transferReceiptQtyTips = stored<QtyTips>('transferReceiptQtyTips', { in: 'session', until: 'signOut' })
