import type { PrintTemplate } from '../paper/template'

/** What a counter can print, as its settings number it. */
export const counterPapers = { labels: 0, kitchen: 1, orderedFood: 2, list: 20 } as const

/** What a counter prints beside its receipts, each on its own printer. */
export interface CounterPrintItem extends PrintTemplate {
  id: number
  /** One of `counterPapers`. */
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
