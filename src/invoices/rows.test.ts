import { expect, test } from 'vitest'
import { invoiceLines, invoiceRows, invoiceTotals, withTax, type InvoiceRow } from './rows'

const row = {
  seqstr: '+1',
  entryName: '上衣',
  taxTypeId: 1,
  taxTypeName: '',
  taxRate: 13,
  qty: 1,
  retailAmount: 113,
  actualPayamount: 113,
  isDicountRow: 0,
  price: 0,
  amount: 0,
  taxAmount: 0,
} as InvoiceRow

test.each<[string, Partial<InvoiceRow>, Parameters<typeof withTax>[1], Partial<InvoiceRow>]>([
  ['prices with tax', {}, { isTax: true }, { amount: 113, taxAmount: 13, price: 113 }],
  ['prices without tax', {}, {}, { amount: 100, taxAmount: 13, price: 100 }],
  ['a small business', {}, { addtaxTaxpayerType: 2 }, { taxRate: 1, amount: 111.88, taxAmount: 1.12 }],
  [
    'a discount',
    { isDicountRow: 1, retailAmount: 100, actualPayamount: 90 },
    {},
    { amount: -8.85, taxAmount: -1.15, price: 0 },
  ],
  ['half a cent', { taxRate: 0, retailAmount: 1.255 }, {}, { amount: 1.26 }],
  [
    'half a cent less',
    { taxRate: 0, isDicountRow: 1, retailAmount: 0.125, actualPayamount: 0 },
    { isTax: true },
    { amount: -0.13 },
  ],
  ['as many pieces taken as came back', { taxRate: 0, qty: 0, retailAmount: 20 }, {}, { price: 0, amount: 20 }],
  ["a price that doesn't end", { taxRate: 0, qty: 3, retailAmount: 100 }, {}, { price: 33.333 }],
])('an invoice row has the right amounts for %s', (_case, change, header, result) => {
  expect(withTax({ ...row, ...change }, header)).toMatchObject(result)
})

const line = {
  seq: 1,
  productName: '衬衫',
  categoryFullpathName: '上衣',
  taxTypeId: 1,
  qty: 1,
  retailPrice: 100,
  payamount: 100,
}
const kinds = [
  { id: 1, taxRate: 13 },
  { id: 2, taxRate: 6 },
]

test('an invoice has one row per kind of goods and one for its discounts, and equals the payment', () => {
  const sold = [
    line,
    { ...line, seq: 2, payamount: 80 },
    {
      ...line,
      seq: 3,
      productName: '改裤脚',
      categoryFullpathName: '服务',
      taxTypeId: 2,
      retailPrice: 20,
      payamount: 20,
    },
  ]
  const rows = invoiceRows(invoiceLines(sold, 200, kinds)).map((one) => withTax(one, {}))
  expect(rows).toMatchObject([
    { entryName: '上衣', seqstr: '+2', isDicountRow: 2, qty: 2, amount: 176.99, taxRate: 13 },
    { entryName: '上衣', seqstr: '+2', isDicountRow: 1, amount: -17.7 },
    { entryName: '服务', taxRate: 6, amount: 18.87 },
  ])
  expect(invoiceTotals(rows, {})).toMatchObject({ taxInclusiveAmount: 200, chineseTaxInclusiveAmount: '贰佰元整' })
})

test('a payment by gift card isn’t invoiced, because the card was invoiced when it was sold', () => {
  const lines = invoiceLines([line, { ...line, seq: 2 }, { ...line, seq: 3 }], 100, kinds)
  const rows = invoiceRows(lines).map((one) => withTax(one, { isTax: true }))
  expect(invoiceTotals(rows, { isTax: true }).taxInclusiveAmount).toBe(100)
})
