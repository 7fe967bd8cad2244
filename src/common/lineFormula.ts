import { SET_DECIMAL_PLACES } from './decimals'
import { FLOAT_CALC } from './floatCalc'

/**
 * The prices and amounts of a line. Fields with "org" are in the bill's currency, the others in the organisation's.
 * Those with "tax" include the tax, except `orgTaxAmount` and `taxAmount`, which are the tax itself.
 */
type PriceField =
  | 'orgTaxPrice'
  | 'orgPrice'
  | 'taxPrice'
  | 'price'
  | 'discount'
  | 'orgTaxSettlementPrice'
  | 'orgSettlementPrice'
  | 'taxSettlementPrice'
  | 'settlementPrice'
  | 'orgTaxSettlementAmount'
  | 'orgSettlementAmount'
  | 'taxSettlementAmount'
  | 'settlementAmount'
  | 'orgTaxAmount'
  | 'taxAmount'

export type PricedLine = Partial<Record<PriceField, number | string | null>> & {
  /** In percent. */
  taxRate?: number | string | null
  [field: string]: unknown
}

export interface FormulaRules {
  /**
   * The leading field is the discount in methods 1 and 2, the settlement price in 3 and 4, and the amount in 5 and 6.
   * In odd methods, prices include the tax.
   */
  method: number
  /** How the bill's currency is converted to the organisation's. 1: multiplied by the rate; otherwise divided by it. */
  exrateMode: number
  exrateValue: number | string
  decimals: {
    price: number | string
    settlementPrice: number | string
    amount: number | string
    discount: number | string
  }
  roundingMode?: number | string
}

interface Reckoning {
  /** The present value of a field. */
  value: (field: PriceField) => number
  qty: number
  /** The tax rate as a fraction. */
  rate: number
  local: (value: number) => number
}

type Calculate = (line: Reckoning) => number
type Written = PriceField | 'qty'
type Step = [field: PriceField, calculate: Calculate, applies?: (written: Written) => boolean]

const { add, subtract, multiply, divide } = FLOAT_CALC
const same =
  (field: PriceField): Calculate =>
  (line) =>
    line.value(field)
const local =
  (field: PriceField): Calculate =>
  (line) =>
    line.local(line.value(field))
const withTax =
  (field: PriceField): Calculate =>
  (line) =>
    multiply(line.value(field), add(1, line.rate))
const withoutTax =
  (field: PriceField): Calculate =>
  (line) =>
    divide(line.value(field), add(1, line.rate))
const taxOn =
  (field: PriceField): Calculate =>
  (line) =>
    multiply(line.value(field), line.rate)
const discounted =
  (field: PriceField): Calculate =>
  (line) =>
    multiply(line.value(field), line.value('discount'))
const ofAll =
  (field: PriceField): Calculate =>
  (line) =>
    multiply(line.value(field), line.qty)
/**
 * If the quantity is 0, the amount says nothing about the price, so the line keeps the price that follows from its
 * other prices.
 */
const ofEach =
  (field: PriceField, withoutPieces: Calculate): Calculate =>
  (line) =>
    line.qty ? divide(line.value(field), line.qty) : withoutPieces(line)
const sum =
  (a: PriceField, b: PriceField): Calculate =>
  (line) =>
    add(line.value(a), line.value(b))
const difference =
  (a: PriceField, b: PriceField): Calculate =>
  (line) =>
    subtract(line.value(a), line.value(b))
const ratio =
  (a: PriceField, b: PriceField): Calculate =>
  (line) =>
    divide(line.value(a), line.value(b))

const after =
  (...fields: Written[]) =>
  (written: Written) =>
    fields.includes(written)
const unless = (field: Written) => (written: Written) => written !== field

/** The steps of each method. Each step uses the rounded results of the previous steps. */
const methods: Record<number, { triggers: Written[]; steps: Step[] }> = {
  1: {
    triggers: ['qty', 'discount'],
    steps: [
      ['orgTaxPrice', same('orgTaxPrice')],
      ['orgPrice', withoutTax('orgTaxPrice')],
      ['taxPrice', local('orgTaxPrice')],
      ['orgSettlementPrice', discounted('orgPrice')],
      ['orgTaxSettlementPrice', discounted('orgTaxPrice')],
      ['orgTaxSettlementAmount', ofAll('orgTaxSettlementPrice')],
      ['orgSettlementAmount', withoutTax('orgTaxSettlementAmount')],
      ['settlementAmount', local('orgSettlementAmount')],
      ['settlementPrice', ofEach('settlementAmount', local('orgSettlementPrice'))],
      ['price', local('orgPrice')],
      ['taxSettlementAmount', local('orgTaxSettlementAmount')],
      ['taxSettlementPrice', ofEach('taxSettlementAmount', local('orgTaxSettlementPrice'))],
      ['orgTaxAmount', difference('orgTaxSettlementAmount', 'orgSettlementAmount')],
      ['taxAmount', difference('taxSettlementAmount', 'settlementAmount')],
    ],
  },
  2: {
    triggers: ['qty', 'discount'],
    steps: [
      ['orgTaxPrice', same('orgTaxPrice')],
      ['orgPrice', withoutTax('orgTaxPrice')],
      ['taxPrice', local('orgTaxPrice')],
      ['orgSettlementPrice', discounted('orgPrice')],
      ['orgTaxSettlementPrice', discounted('orgTaxPrice')],
      ['taxSettlementPrice', local('orgTaxSettlementPrice')],
      ['orgSettlementAmount', ofAll('orgSettlementPrice')],
      ['settlementAmount', local('orgSettlementAmount')],
      ['settlementPrice', local('orgSettlementPrice')],
      ['orgTaxAmount', taxOn('orgSettlementAmount')],
      ['taxAmount', taxOn('settlementAmount')],
      ['price', local('orgPrice')],
      ['orgTaxSettlementAmount', sum('orgSettlementAmount', 'orgTaxAmount')],
      ['taxSettlementAmount', sum('settlementAmount', 'taxAmount')],
    ],
  },
  3: {
    triggers: ['qty', 'discount', 'orgTaxSettlementPrice'],
    steps: [
      ['orgTaxPrice', same('orgTaxPrice')],
      ['orgTaxSettlementPrice', discounted('orgTaxPrice'), after('discount')],
      ['orgPrice', withoutTax('orgTaxPrice')],
      ['taxPrice', local('orgTaxPrice')],
      ['orgSettlementPrice', withoutTax('orgTaxSettlementPrice')],
      ['taxSettlementPrice', local('orgTaxSettlementPrice')],
      ['orgTaxSettlementAmount', ofAll('orgTaxSettlementPrice')],
      ['discount', ratio('orgTaxSettlementPrice', 'orgTaxPrice'), unless('discount')],
      ['settlementPrice', local('orgSettlementPrice')],
      ['orgSettlementAmount', withoutTax('orgTaxSettlementAmount')],
      ['settlementAmount', local('orgSettlementAmount')],
      ['taxSettlementAmount', local('orgTaxSettlementAmount')],
      ['price', local('orgPrice')],
      ['orgTaxAmount', difference('orgTaxSettlementAmount', 'orgSettlementAmount')],
      ['taxAmount', difference('taxSettlementAmount', 'settlementAmount')],
    ],
  },
  4: {
    triggers: ['qty', 'orgSettlementPrice', 'orgTaxPrice'],
    steps: [
      ['orgTaxPrice', same('orgTaxPrice')],
      ['orgTaxSettlementPrice', withTax('orgSettlementPrice')],
      ['discount', ratio('orgTaxSettlementPrice', 'orgTaxPrice')],
      ['orgPrice', withoutTax('orgTaxPrice')],
      ['settlementPrice', local('orgSettlementPrice')],
      ['orgSettlementAmount', ofAll('orgSettlementPrice')],
      ['price', local('orgPrice')],
      ['taxSettlementPrice', local('orgTaxSettlementPrice')],
      ['settlementAmount', local('orgSettlementAmount')],
      ['orgTaxAmount', taxOn('orgSettlementAmount')],
      ['taxPrice', local('orgTaxPrice')],
      ['orgTaxSettlementAmount', sum('orgSettlementAmount', 'orgTaxAmount')],
      ['taxAmount', taxOn('settlementAmount')],
      ['taxSettlementAmount', sum('settlementAmount', 'taxAmount')],
    ],
  },
  5: {
    triggers: ['qty', 'discount', 'orgTaxSettlementPrice', 'orgTaxSettlementAmount'],
    steps: [
      ['orgTaxSettlementPrice', discounted('orgTaxPrice'), after('discount')],
      ['orgTaxSettlementAmount', ofAll('orgTaxSettlementPrice'), unless('orgTaxSettlementAmount')],
      [
        'orgTaxSettlementPrice',
        ofEach('orgTaxSettlementAmount', same('orgTaxSettlementPrice')),
        after('orgTaxSettlementAmount'),
      ],
      ['orgTaxPrice', same('orgTaxPrice')],
      ['orgPrice', withoutTax('orgTaxPrice')],
      ['taxPrice', local('orgTaxPrice')],
      ['taxSettlementPrice', local('orgTaxSettlementPrice')],
      ['orgSettlementAmount', withoutTax('orgTaxSettlementAmount')],
      ['taxSettlementAmount', local('orgTaxSettlementAmount')],
      ['price', local('orgPrice')],
      ['orgSettlementPrice', ofEach('orgSettlementAmount', withoutTax('orgTaxSettlementPrice'))],
      ['settlementAmount', local('orgSettlementAmount')],
      ['settlementPrice', local('orgSettlementPrice')],
      ['orgTaxAmount', difference('orgTaxSettlementAmount', 'orgSettlementAmount')],
      ['taxAmount', difference('taxSettlementAmount', 'settlementAmount')],
      ['discount', ratio('orgTaxSettlementPrice', 'orgTaxPrice'), unless('discount')],
    ],
  },
  6: {
    triggers: ['qty', 'discount', 'orgTaxPrice', 'orgSettlementPrice', 'orgSettlementAmount'],
    steps: [
      ['orgTaxPrice', same('orgTaxPrice')],
      ['orgSettlementAmount', ofAll('orgSettlementPrice'), unless('orgSettlementAmount')],
      ['orgSettlementPrice', ofEach('orgSettlementAmount', same('orgSettlementPrice')), unless('orgSettlementPrice')],
      ['orgTaxAmount', taxOn('orgSettlementAmount')],
      ['orgTaxSettlementAmount', sum('orgSettlementAmount', 'orgTaxAmount')],
      ['settlementAmount', local('orgSettlementAmount')],
      ['orgPrice', withoutTax('orgTaxPrice')],
      ['orgTaxSettlementPrice', ofEach('orgTaxSettlementAmount', withTax('orgSettlementPrice'))],
      ['settlementPrice', ofEach('settlementAmount', local('orgSettlementPrice'))],
      ['price', local('orgPrice')],
      ['taxAmount', taxOn('settlementAmount')],
      ['taxPrice', local('orgTaxPrice')],
      ['taxSettlementPrice', local('orgTaxSettlementPrice')],
      ['taxSettlementAmount', sum('settlementAmount', 'taxAmount')],
      ['discount', ratio('orgTaxSettlementPrice', 'orgTaxPrice'), unless('discount')],
    ],
  },
}

const kindOf = (field: PriceField): keyof FormulaRules['decimals'] => {
  if (field === 'discount') return 'discount'
  if (field.endsWith('Amount')) return 'amount'
  return field.endsWith('SettlementPrice') || field === 'settlementPrice' ? 'settlementPrice' : 'price'
}

/**
 * The changes that follow from writing one field of a priced line ("qty" for its quantity, whatever the line calls it): the
 * fields that change, with their new, rounded values. The line itself isn't changed.
 */
export function lineFormula(line: PricedLine, writtenField: Written, qty: number | string, rules: FormulaRules) {
  const changedFields: Partial<Record<PriceField, number>> = {}
  const method = methods[rules.method]
  if (!method?.triggers.includes(writtenField)) return changedFields

  const reckoning: Reckoning = {
    value: (field) => changedFields[field] ?? Number(line[field] ?? 0),
    qty: Number(qty),
    rate: divide(line.taxRate ?? 0, 100),
    local: (value) => (Number(rules.exrateMode) === 1 ? multiply : divide)(value, rules.exrateValue || 0),
  }
  for (const [field, calculate, applies] of method.steps) {
    if (applies && !applies(writtenField)) continue
    changedFields[field] = Number(
      SET_DECIMAL_PLACES(calculate(reckoning), rules.decimals[kindOf(field)], rules.roundingMode),
    )
  }
  return changedFields
}
