import type { PrintTemplate } from '../paper/template'

/** The papers that a counter can print, as its settings number them. */
export const counterPapers = { labels: 0, kitchen: 1, orderedFood: 2, list: 20 } as const

/** A paper that a counter prints beside its receipts, on a printer of its own. */
export interface CounterPrintItem extends PrintTemplate {
  id: number
  /** The kind of paper: one of the numbers in `counterPapers`. */
  templateType: number
  printScene?: string
  /** The printer's type; 0 where none is chosen. */
  appPrintType?: number
  appPrintTypeName?: string
  appPrintPort?: string
  /** The Bluetooth printer: its name, and its number on this device. */
  appPrint?: string
  appPrintCode?: string
  /** The id and the name of the design, and the name of the one for a PC. */
  appTemplateId?: number
  appTemplateName?: string
  appPcTemplateName?: string
  printCount?: number
  /** Designs for the print service on a PC. */
  appPcContext?: string | null
  pcContext?: string | null
  applyAllProduct?: boolean
  productIds?: number[] | null
  /** Also printed automatically when a sale is settled. */
  isSettlementPrint?: boolean
}
