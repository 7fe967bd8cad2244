import { expect, test } from 'vitest'
import { lineFormula, type FormulaRules, type PricedLine } from './lineFormula'

const rules: FormulaRules = {
  method: 3,
  exrateMode: 1,
  exrateValue: 7.1,
  roundingMode: 6,
  decimals: { price: 2, settlementPrice: 2, amount: 2, discount: 4 },
}
const coat: PricedLine = {
  orgTaxPrice: 113,
  orgTaxSettlementPrice: 101.7,
  orgSettlementPrice: 90,
  discount: 0.9,
  taxRate: 13,
}
const write = (
  line: PricedLine,
  field: Parameters<typeof lineFormula>[1],
  qty: number,
  more: Partial<FormulaRules> = {},
) => ({ ...line, ...lineFormula(line, field, qty, { ...rules, ...more }) })

test.each([1, 2, 3, 4, 5, 6])('method %s calculates ten discounted pieces in both currencies', (method) => {
  expect(write(coat, 'qty', 10, { method })).toMatchObject({
    orgTaxSettlementAmount: 1017,
    orgSettlementAmount: 900,
    orgTaxAmount: 117,
    orgTaxSettlementPrice: 101.7,
    taxSettlementAmount: 7220.7,
    settlementAmount: 6390,
    taxAmount: 830.7,
    settlementPrice: 639,
    taxPrice: 802.3,
  })
})

const taxIncluded = {
  orgTaxSettlementAmount: 475.44,
  orgSettlementAmount: 420.74,
  orgTaxAmount: 54.7,
  taxSettlementAmount: 3375.62,
  taxAmount: 388.37,
}
const taxAdded = {
  orgTaxSettlementAmount: 475.39,
  orgSettlementAmount: 420.7,
  orgTaxAmount: 54.69,
  taxSettlementAmount: 3375.28,
  taxAmount: 388.31,
}
test.each([
  [1, { ...taxIncluded, settlementPrice: 426.75 }],
  [2, { ...taxAdded, settlementPrice: 426.71 }],
  [3, { ...taxIncluded, settlementPrice: 426.78 }],
  [4, { ...taxAdded, settlementPrice: 426.71 }],
  [5, { ...taxIncluded, settlementPrice: 426.78 }],
  [6, { ...taxAdded, settlementPrice: 426.71 }],
])('method %s rounds the cents of seven pieces as calculated by hand', (method, expected) => {
  const shirt = {
    orgTaxPrice: 79.9,
    orgTaxSettlementPrice: 67.92,
    orgSettlementPrice: 60.1,
    discount: 0.85,
    taxRate: 13,
  }
  expect(write(shirt, 'qty', 7, { method })).toMatchObject(expected)
})

test('a typed settlement price sets the discount and the amounts, and the tax is the rest', () => {
  const line = write(coat, 'qty', 12)
  expect(line).toMatchObject({ orgTaxSettlementAmount: 1220.4, orgTaxAmount: 140.4 })
  expect(write({ ...line, orgTaxSettlementPrice: 100 }, 'orgTaxSettlementPrice', 12)).toMatchObject({
    discount: 0.885,
    orgTaxSettlementAmount: 1200,
    orgTaxAmount: 138.05,
    taxSettlementAmount: 8520,
    taxAmount: 980.15,
  })
})

test.each([1, 2, 3, 4, 5, 6])('method %s keeps the price of a line whose quantity was 0 for a while', (method) => {
  const empty = write(write(coat, 'qty', 10, { method }), 'qty', 0, { method })
  expect(empty).toMatchObject({
    orgTaxSettlementAmount: 0,
    taxAmount: 0,
    orgTaxSettlementPrice: 101.7,
    settlementPrice: 639,
  })
  expect(write(empty, 'qty', 10, { method })).toMatchObject({ orgTaxSettlementAmount: 1017, discount: 0.9 })
})

test.each([
  // method, field, what changes
  [1, 'orgTaxSettlementPrice', {}],
  [4, 'discount', {}],
  [5, 'orgTaxSettlementAmount', { orgTaxSettlementPrice: 100, discount: 0.885 }],
  [6, 'orgSettlementAmount', { orgSettlementPrice: 88.5, orgTaxSettlementPrice: 100.01 }],
  [7, 'qty', {}],
] as const)(
  "method %s recalculates a line from its %s only when that is the method's leading field",
  (method, field, follows) => {
    const typed = { ...coat, orgTaxSettlementAmount: 1000, orgSettlementAmount: 885 }
    const changed = lineFormula(typed, field, 10, { ...rules, method })
    if (Object.keys(follows).length) expect(changed).toMatchObject(follows)
    else expect(changed).toEqual({})
  },
)

test("amounts in the organisation's currency are divided by the rate in mode 2, and are 0 without one", () => {
  expect(write(coat, 'qty', 10, { exrateMode: 2, exrateValue: 0.5 }).taxSettlementAmount).toBe(2034)
  expect(write(coat, 'qty', 10, { exrateValue: '' }).taxSettlementAmount).toBe(0)
})
