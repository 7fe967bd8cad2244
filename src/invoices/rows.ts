import { Big } from 'big.js'
import { keepDigits, smallToBig } from '@/common'
import { add, divide, subtract, multiply } from '@/common/posArithmetic'
import type { InvoicePlatform, TaxKind } from './calls'

/** The type of a row: 0 as it was sold, 2 at its full price, followed by its discount as 1. */
type Nature = 0 | 1 | 2

/** A line of an order, or its discount. */
export interface InvoiceLine {
  seq: number
  isDicountRow: Nature
  entryName: string
  taxTypeId: number
  taxTypeName: string
  taxRate: number
  qty: number
  /** The amount at full price. */
  retailAmount: number
  /** The paid amount. */
  actualPayamount: number
}

/** Lines of one kind of goods as the invoice names them. */
export interface InvoiceRow extends Omit<InvoiceLine, 'seq'> {
  /** The lines that it stands for, such as "+1+3". */
  seqstr: string
  price: number
  amount: number
  taxAmount: number
}

/** Half a cent is rounded up, for negative amounts away from zero. */
const rounded = (value: number, digits = 2) => Number(new Big(value).round(digits, Big.roundHalfUp))

interface SoldGoods {
  seq: number
  productName: string
  qty: number
  retailPrice: number
  payamount: number
  categoryFullpathName?: unknown
  categoryName?: unknown
  taxTypeId?: unknown
  taxRate?: unknown
}

/** The lines of an order for its invoice. `invoicedAmount` is the invoiced part of its payments: a gift card was invoiced when it was sold. */
export function invoiceLines(soldGoods: SoldGoods[], invoicedAmount: number, kinds: TaxKind[]): InvoiceLine[] {
  const linesTotal = soldGoods.reduce((sum, { payamount }) => add(sum, payamount), 0)
  let remainingAmount = rounded(invoicedAmount)
  return soldGoods.flatMap((line, index): InvoiceLine[] => {
    const share = linesTotal ? rounded(divide(multiply(line.payamount, invoicedAmount), linesTotal)) : 0
    // The last line gets the rounding difference.
    const actualPayamount = index === soldGoods.length - 1 ? remainingAmount : share
    remainingAmount = subtract(remainingAmount, actualPayamount)
    const retailAmount = Math.max(multiply(line.retailPrice, line.qty), actualPayamount)
    const tax = kinds.find(({ id }) => id === Number(line.taxTypeId))
    const common = {
      seq: line.seq,
      entryName: String(line.categoryFullpathName || line.categoryName || line.productName),
      taxTypeId: Number(line.taxTypeId) || 0,
      taxTypeName: tax?.taxkindName ?? '',
      taxRate: Number(line.taxRate ?? tax?.taxRate) || 0,
      qty: line.qty,
      retailAmount,
      actualPayamount,
    }
    return retailAmount === actualPayamount
      ? [{ ...common, isDicountRow: 0 }]
      : [
          { ...common, isDicountRow: 2 },
          { ...common, isDicountRow: 1 },
        ]
  })
}

function rowOf(lines: InvoiceLine[]): InvoiceRow {
  const discounted = lines.filter(({ isDicountRow }) => isDicountRow === 2)
  const listedLines = discounted.length ? discounted : lines
  const sum = (field: 'qty' | 'retailAmount' | 'actualPayamount') =>
    lines.reduce((all, line) => add(all, line[field]), 0)
  const { entryName, taxTypeId, taxTypeName, taxRate } = lines[0]
  return {
    seqstr: listedLines.map(({ seq }) => `+${seq}`).join(''),
    entryName,
    taxTypeId,
    taxTypeName,
    taxRate,
    isDicountRow: discounted.length ? 2 : lines[lines.length - 1].isDicountRow,
    qty: sum('qty'),
    retailAmount: sum('retailAmount'),
    actualPayamount: sum('actualPayamount'),
    price: 0,
    amount: 0,
    taxAmount: 0,
  }
}

/** Goods of one category and tax are one row; their discounts stand below them. */
export function invoiceRows(lines: InvoiceLine[]): InvoiceRow[] {
  const groups = new Map<string, InvoiceLine[]>()
  for (const line of lines) {
    const key = [line.entryName, line.taxTypeId, line.taxRate, line.isDicountRow === 1].join('|')
    groups.set(key, [...(groups.get(key) ?? []), line])
  }
  return [...groups.values()].map(rowOf)
}

type Taxed = Pick<InvoicePlatform, 'isTax' | 'addtaxTaxpayerType'>

export function withTax(row: InvoiceRow, { isTax, addtaxTaxpayerType }: Taxed): InvoiceRow {
  const taxRate = addtaxTaxpayerType === 2 ? 1 : row.taxRate
  const factor = add(1, divide(taxRate, 100))
  const isDiscount = row.isDicountRow === 1
  const amountWithTax = isDiscount ? subtract(row.actualPayamount, row.retailAmount) : row.retailAmount
  const amount = rounded(isTax ? amountWithTax : divide(amountWithTax, factor))
  // As many pieces may have been returned as were bought instead.
  const price = isDiscount || !row.qty ? 0 : divide(amount, row.qty)
  return {
    ...row,
    taxRate,
    amount,
    price: rounded(price, keepDigits(price, row.qty)),
    taxAmount: subtract(amountWithTax, isTax ? divide(amountWithTax, factor) : amount),
  }
}

export function invoiceTotals(rows: InvoiceRow[], { isTax }: Taxed) {
  const sum = (field: 'amount' | 'taxAmount') => rows.reduce((all, row) => add(all, row[field]), 0)
  const [amount, taxAmount] = [sum('amount'), sum('taxAmount')]
  const taxInclusiveAmount = isTax ? amount : add(amount, taxAmount)
  return { amount, taxAmount, taxInclusiveAmount, chineseTaxInclusiveAmount: smallToBig(taxInclusiveAmount) }
}
