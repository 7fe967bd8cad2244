import { splitCommodityBySku } from '@/pos/cart'
import { cart } from '@/pos/sale'
import type { InvoicePlatform, TaxKind } from './calls'
import { invoiceWorth } from './header'
import { invoiceLines, invoiceRows, invoiceTotals, withTax } from './rows'

/** What the invoice of the open sale will say. The back end writes it from the order. */
export function invoicePreview(platform: InvoicePlatform, kinds: TaxKind[]) {
  const rows = invoiceRows(invoiceLines(splitCommodityBySku(cart()), invoiceWorth(), kinds)).map((row) =>
    withTax(row, platform),
  )
  return { rows, ...invoiceTotals(rows, platform) }
}
