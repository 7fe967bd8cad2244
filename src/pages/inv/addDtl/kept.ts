import type { GridCell, SpecAnswer } from '@/bills'
import { stored } from '@/platform'
import type { Product } from './goods'

/** What was entered for a product. It stays for the visit, whatever is searched meanwhile. */
export interface Choice {
  cells: GridCell[]
  changes: SpecAnswer
}

/** The goods typed on the open add-detail page, and for which bill. */
export const enteredGoods = stored<{
  request: string
  choices: [id: number, choice: Choice][]
  open?: { product: Product; cells: GridCell[] }
}>('enteredGoods', { in: 'session', until: 'signOut' })
