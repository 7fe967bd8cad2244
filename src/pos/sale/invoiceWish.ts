import { sale } from './state'

/** The buyer for whom the sale's invoice is written, and its form. */
export interface InvoiceWish {
  purchaserName: string
  purchaserTaxpayerNo: string
  purchaserAddress: string
  purchaserPhone: string
  purchaserBank: string
  purchaserAccount: string
  purchaserMobile: string
  purchaserEmail: string
  purchaserType: number
  invoiceType: number
  specialInvoice: number
  objectPlatform: number
  invoiceNature?: number
  /** The invoice was asked for; without an answer it is looked up, and not asked for again. */
  isSent?: boolean
}

/** The invoice that this sale's customer wants. */
export const invoiceWish = () => sale.invoicedataModel

/** The customer wants an invoice, or none any more. */
export const setInvoiceWish = (wish: InvoiceWish | null) => void (sale.invoicedataModel = wish)
