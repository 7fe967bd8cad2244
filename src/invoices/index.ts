/** Invoices of orders: requested after a sale, and cancelled after a return. `rows.ts` works out their taxes. */
export { processInvoice } from './processInvoice'
export {
  getAlltaxRateData,
  issuesInvoices,
  invoicesOf,
  InvoiceShopData,
  UpdateInvoiceStatus,
  type InvoicePlatform,
  type InvoiceRequest,
} from './calls'
export { invoiceTypes, newInvoice, purchaserTypes } from './header'
export { handlereturnFunction } from './returnGate'
export { invoicePreview } from './preview'
