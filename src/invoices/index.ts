/** Invoices of orders: asked for once an order is made, and taken back with it. */
export { handlecheckopenRedInvoice, requestInvoice } from './afterOrder'
export {
  getAlltaxRateData,
  hasInvoices,
  invoicesOf,
  InvoiceShopData,
  UpdateInvoiceStatus,
  type InvoicePlatform,
  type InvoiceRequest,
} from './calls'
export { invoiceTypes, invoiceWish, newInvoice, purchaserTypes, wishInvoice } from './header'
export { handlereturnFunction } from './returnGate'
export { invoicePreview } from './preview'
