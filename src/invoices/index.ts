/** Invoices of orders: asked for once an order is made, and taken back with it. */
export { invoiceOfOrder } from './afterOrder'
export {
  getAlltaxRateData,
  hasInvoices,
  invoicesOf,
  InvoiceShopData,
  UpdateInvoiceStatus,
  type InvoicePlatform,
  type InvoiceRequest,
} from './calls'
export { invoiceTypes, newInvoice, purchaserTypes } from './header'
export { handlereturnFunction } from './returnGate'
export { invoicePreview } from './preview'
