import type { BillLine } from '@/bills/lines'
import { stored } from '@/platform'

/** For the page that shows what did not arrive as it was sent. */
export interface QtyTips {
  id: number
  message: string
  notEqualData: BillLine[]
  /** Where it is closed with what has come, for those who may go there. */
  scanAddress?: string
}

export const transferReceiptQtyTips = stored<QtyTips>('transferReceiptQtyTips', { in: 'session', until: 'signOut' })
