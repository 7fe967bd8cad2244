import { lineFormula, type FormulaRules, type PricedLine } from '../../../../src/common/lineFormula'
import type { Bill, Line } from '../../engine/kind'
import { money } from '../../engine/views'
import type { Fields } from '../../service'
import type { Sku } from '../../world/goods'

/** Goods without an agreed price. */
const withoutPrice = ['棒球帽', '帆布购物袋']
const taxRate = 13

/** What the supplier asks for a piece, in our currency and with the tax. */
const purchasePrice = ({ productName, retailPrice }: Sku) =>
  withoutPrice.includes(productName) ? 0 : Math.round(retailPrice * 0.4)

const rulesOf = (bill: Fields): FormulaRules => ({
  method: 2 * Number(bill.amountComputationModeId) + Number(bill.taxComputationModeId) + 1,
  exrateMode: Number(bill.exrateModeId) || 1,
  exrateValue: bill.exrateValue || 1,
  roundingMode: '6',
  decimals: { price: 2, settlementPrice: 2, amount: 2, discount: 4 },
})

const reckon = (bill: Fields, line: Line, field: Parameters<typeof lineFormula>[1]) =>
  Object.assign(line, lineFormula(line as PricedLine, field, line.qty, rulesOf(bill)))

/** Gives a new line its supplier's price. */
export function price(bill: Fields, line: Line, sku: Sku) {
  const orgTaxPrice = money(purchasePrice(sku) / (Number(bill.exrateValue) || 1))
  Object.assign(line, {
    taxRate,
    discount: 1,
    orgTaxPrice,
    orgTaxSettlementPrice: orgTaxPrice,
    orgSettlementPrice: money(orgTaxPrice / (1 + taxRate / 100)),
  })
  reckon(bill, line, 'qty')
}

/** The page's names for prices, with or without tax as the bill is calculated. */
const priceFieldsOf = (bill: Fields) => {
  const tax = Number(bill.taxComputationModeId) ? '' : 'Tax'
  return {
    price: `org${tax}Price`,
    discount: 'discount',
    settlementPrice: `org${tax}SettlementPrice`,
    settlementAmount: `org${tax}SettlementAmount`,
  } as const
}

export const shownPrices = (bill: Fields, line: Line) =>
  Object.fromEntries(Object.entries(priceFieldsOf(bill)).map(([name, field]) => [name, line[field] ?? 0]))

/** Sets a line's quantity and the prices that the user has changed. Unchanged prices follow the quantity. */
export function write(bill: Bill, line: Line, row: Fields) {
  const amountBefore = shownPrices(bill, line).settlementAmount
  line.qty = Number(row.qty ?? line.qty)
  reckon(bill, line, 'qty')
  for (const [name, field] of Object.entries(priceFieldsOf(bill)).slice(1)) {
    // Typed values are rounded to the decimals that a line has.
    const typedValue = Number(Number(row[name]).toFixed(name === 'discount' ? 4 : 2))
    // A value that the line already has doesn't count as typed, nor does the amount from before the quantity changed.
    const knownValues = [shownPrices(bill, line)[name], name === 'settlementAmount' ? amountBefore : undefined].map(
      Number,
    )
    if (row[name] === undefined || row[name] === '' || Number.isNaN(typedValue) || knownValues.includes(typedValue))
      continue
    const follows = lineFormula(
      { ...line, [field]: typedValue } as PricedLine,
      field as 'discount',
      line.qty,
      rulesOf(bill),
    )
    if (Object.keys(follows).length) Object.assign(line, { [field]: typedValue }, follows)
  }
}

/** Recalculates all amounts after the terms have changed. */
export function reprice(bill: Bill) {
  for (const line of bill.lines) reckon(bill, line, 'qty')
}
