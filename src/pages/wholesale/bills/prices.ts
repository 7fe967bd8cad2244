import type { Parameters } from '@/api'
import { patch, SET_DECIMAL_PLACES } from '@/common'
import { addProxyByFormula, formulaMethod, type ProxyConfig } from '@/common/addProxyByFormula'
import type { SaleKind } from './kinds'
import type { SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'

/** Whatever has prices: a bill as its page sees it. */
export interface Priced {
  readonly header: SaleHeader
  readonly parameters: { values: Parameters }
}

function proxyConfigOf({ qtyKey }: Pick<SaleKind, 'qtyKey'>, { header, parameters }: Priced): ProxyConfig {
  const { amountComputationModeId, taxComputationModeId, exrateModeId = 1 } = header
  const method = formulaMethod(amountComputationModeId, taxComputationModeId)
  return {
    method,
    exrateMode: exrateModeId,
    sys: parameters.values,
    dataModel: header as ProxyConfig['dataModel'],
    qtyKey,
  }
}

/** Writes one field of a line, such as a quantity or a price, and calculates the others. */
export function write(
  kind: Pick<SaleKind, 'qtyKey'>,
  bill: Priced,
  line: SaleLine,
  field: keyof SaleLine,
  value: unknown,
) {
  patch(addProxyByFormula(line, { proxyConfig: proxyConfigOf(kind, bill) }), { [field]: value })
  return line
}

/** A copy of the line with this quantity, and all that is calculated from it. */
export const withQty = (kind: Pick<SaleKind, 'qtyKey'>, bill: Priced, line: SaleLine, qty: number) =>
  write(kind, bill, { ...line }, kind.qtyKey, qty)

/**
 * A new line at its full price. The prices are set before the quantity, because where a settlement price or an amount
 * determines the others, nothing can be calculated from a quantity alone.
 */
export function pricedLine(
  kind: Pick<SaleKind, 'qtyKey'>,
  bill: Priced,
  line: SaleLine & { taxRate: number },
  price: number,
  qty: number,
) {
  const rounded = (value: number) =>
    Number(SET_DECIMAL_PLACES(value, bill.header.setPriceDecimalPlaces, bill.parameters.values.Sys0009))
  const prices = {
    orgTaxPrice: price,
    discount: 1,
    orgTaxSettlementPrice: rounded(price),
    orgSettlementPrice: rounded(price / (1 + line.taxRate / 100)),
  }
  const priced = withQty(kind, bill, { ...line, ...prices }, qty)
  // What costs nothing has no discount either.
  return price ? priced : { ...priced, discount: 1 }
}
