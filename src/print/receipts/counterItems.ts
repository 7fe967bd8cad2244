import type { PrintTemplate } from '../paper/template'

/** What a counter prints beside its receipts, each on its own printer. */
export interface CounterPrintItem extends PrintTemplate {
  id: number
  /** 0 order labels, 1 kitchen tickets, 2 receipts of ordered food, 20 lists of takings. */
  templateType: number
  printScene?: string
  /** The printer's type; 0 where none is chosen. */
  appPrintType?: number
  appPrintPort?: string
  printCount?: number
  /** Designs for the print service on a PC. */
  appPcContext?: string | null
  pcContext?: string | null
  applyAllProduct?: boolean
  productIds?: number[] | null
  /** Also comes out by itself when a sale is settled. */
  isSettlementPrint?: boolean
  [field: string]: unknown
}
