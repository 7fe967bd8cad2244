import type { PriceRight, Text } from '@/api'
import type { Bill } from '@/bills/bill'
import type { NumberInputOptions } from '@/common'
import type { SaleKind } from './kinds'
import type { SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'

/** A number of a line that can be edited beside its siblings. */
export interface EditorColumn {
  label: Text
  /** The field of the line. */
  prop: keyof SaleLine
  isDisable: (line: SaleLine) => boolean
  /** The limits for a typed number. */
  inputRule: (line: SaleLine) => NumberInputOptions & { maxMessage?: string }
  /** The right to see this column. Without it, the column is left out. */
  permission?: PriceRight
}

const never = () => true
/** How many decimals a setting allows: none for whole yuan. */
export const digits = (value: unknown, unless = 2) => (value === '' || value == null ? unless : Number(value))

/** The ordered quantity of a line: a shipment takes no more. */
export const orderedQty = ({ onlyOrdered }: SaleKind, line: SaleLine) =>
  onlyOrdered && line.sbillNo ? Number(line.qty) : undefined
export const moreThanOrdered: Text = ['moreThanOrdered', '出货数量不能大于销售数量']

/**
 * The columns for prices, quantities and amounts of a kind. The bill's modes and the user's rights decide which of them
 * can be typed; the others are calculated.
 */
export function goodsModifyCols(
  kind: SaleKind,
  bill: Pick<Bill<SaleHeader>, 'header' | 'parameters' | 'can' | 'scope' | 't'>,
): EditorColumn[] {
  const { header, parameters, can } = bill
  const { values } = parameters
  const { qtyKey, codes, amountDigits } = kind
  const [amountMode, taxMode] = [Number(header.amountComputationModeId || 0), Number(header.taxComputationModeId || 0)]
  const withTax = (field: 'orgTaxPrice' | 'orgTaxSettlementPrice' | 'orgTaxSettlementAmount') =>
    (taxMode ? field.replace('Tax', '') : field) as keyof SaleLine
  /** Not typed: goods of an order are shipped at its prices, and customers buy at those of their price list. */
  const isFixed = (line: SaleLine) =>
    bill.scope.isCustomer || (!line.id && !line[qtyKey]) || (!!kind.onlyOrdered && !!line.sbillNo)
  const anyDiscount = values.Sale0014 === '1'

  return [
    {
      label: ['unitPrice', '单价'],
      prop: withTax('orgTaxPrice'),
      isDisable: never,
      inputRule: () => ({}),
      permission: 'Price',
    },
    {
      label: ['discount', '折扣'],
      prop: 'discount',
      permission: 'Discount',
      isDisable: (line) =>
        isFixed(line) || !can('Discount') || !(amountMode === 0 || taxMode === 0) || (!!codes && !!header.sbillNo),
      inputRule: () => ({ decimalLen: digits(values.Sys0002, 4), min: 0, ...(!anyDiscount && { max: 1 }) }),
    },
    {
      label: ['settlementPrice', '结算价'],
      prop: withTax('orgTaxSettlementPrice'),
      permission: 'Price',
      isDisable: (line) => isFixed(line) || !can('Price') || !amountMode,
      inputRule: () => ({ integerLen: 9, decimalLen: digits(header.setPriceDecimalPlaces), min: 0 }),
    },
    {
      label: ['Qty', '数量'],
      prop: qtyKey,
      // Goods with codes have as many pieces as codes, so their quantity is locked. Lines from a source still lack
      // their codes.
      isDisable: (line) => !!codes && !!line.uniqueMgt && !line.sbillNo,
      inputRule: (line) => ({
        integerLen: digits(values.Sys0011, 9),
        decimalLen: digits(values.Sys0001, 0),
        min: 0,
        ...(orderedQty(kind, line) !== undefined && {
          max: orderedQty(kind, line),
          maxMessage: bill.t(...moreThanOrdered),
        }),
      }),
    },
    {
      label: ['settlementAmount', '结算金额'],
      prop: withTax('orgTaxSettlementAmount'),
      permission: kind.amountRight,
      isDisable: (line) => isFixed(line) || !can('Money') || amountMode !== 2,
      inputRule: () => ({ integerLen: amountDigits, decimalLen: digits(header.setAmountDecimalPlaces), min: 0 }),
    },
  ]
}
