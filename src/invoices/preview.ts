import { splitCommodityBySku } from '@/pos/cart'
import { cart } from '@/pos/sale'
import type { InvoicePlatform, TaxKind } from './calls'
import { invoiceWorth } from './header'
import { invoiceLines, invoiceRows, invoiceTotals, withTax } from './rows'

/** The content of the invoice for the open sale. The back end creates the real one from the order. */
export function invoicePreview(platform: InvoicePlatform, kinds: TaxKind[]) {
  const rows = invoiceRows(invoiceLines(splitCommodityBySku(cart()), invoiceWorth(), kinds)).map((row) =>
    withTax(row, platform),
  )
  return { rows, ...invoiceTotals(rows, platform) }
}
