import { lineFormula, type PricedLine } from './lineFormula'

/** How the prices of a bill's lines are calculated. A page takes it from its header and the chain's settings. */
export interface ProxyConfig {
  /** See `FormulaRules`. */
  method: number
  exrateMode: number
  /** Decimals of discounts and unit prices, and how everything is rounded. */
  sys: { Sys0002?: string; Sys0003?: string; Sys0009?: string }
  dataModel: {
    exrateValue?: number | string
    setPriceDecimalPlaces?: number | string
    setAmountDecimalPlaces?: number | string
  }
  /** The name of the field with the quantity. */
  qtyKey: string
}

/** Two tax modes (0 included, 1 not included) times three leading fields (0 discount, 1 settlement price, 2 amount) make six methods. */
export const formulaMethod = (amountMode: unknown, taxMode: unknown) =>
  2 * Number(amountMode || 0) + Number(taxMode || 0) + 1

/**
 * A line whose prices and amounts are updated at once when one of them, or its quantity, is written:
 * `addProxyByFormula(line, page).qty = 3`. Everything is written into the line itself; the wrapper stores nothing.
 */
export function addProxyByFormula<L extends object>(line: L, page: { readonly proxyConfig: ProxyConfig }): L {
  return new Proxy(line, {
    set(record, field, value) {
      Reflect.set(record, field, value)
      const priced = record as PricedLine
      const { method, exrateMode, sys, dataModel, qtyKey } = page.proxyConfig
      const qty = Number(priced[qtyKey] || 0)
      if (field === qtyKey) priced.baseUnitQty = qty * Number(priced.factor ?? 1)
      const changedFields = lineFormula(
        priced,
        (field === qtyKey ? 'qty' : field) as Parameters<typeof lineFormula>[1],
        qty,
        {
          method,
          exrateMode: Number(priced.exrateModeId ?? exrateMode),
          exrateValue: dataModel.exrateValue ?? 0,
          decimals: {
            price: sys.Sys0003!,
            discount: sys.Sys0002!,
            settlementPrice: dataModel.setPriceDecimalPlaces!,
            amount: dataModel.setAmountDecimalPlaces!,
          },
          roundingMode: sys.Sys0009,
        },
      )
      Object.assign(record, changedFields)
      return true
    },
  })
}
