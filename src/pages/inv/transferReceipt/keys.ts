import type { BillLine } from '@/bills'

/** For the page that shows what did not arrive as it was sent. */
export interface QtyTips {
  id: number
  message: string
  notEqualData: BillLine[]
}

declare module '@/platform/storage' {
  interface StorageKeys {
    transferReceiptQtyTips: QtyTips
  }
}
