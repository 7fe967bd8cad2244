import type { GridCell, SpecAnswer } from '@/bills'
import type { Product } from './goods'

/** What was entered for a product. It stays for the visit, whatever is searched meanwhile. */
export interface Choice {
  cells: GridCell[]
  changes: SpecAnswer
}

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The goods typed on the open add-detail page, and for which bill. */
    enteredGoods: { request: string; choices: [id: number, choice: Choice][]; open?: { product: Product; cells: GridCell[] } }
  }
}
