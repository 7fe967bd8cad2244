import { SET_DECIMAL_PLACES } from './decimals'
import { decimalText, groupThousands } from './digits'

type Shown = string | number | null | undefined

/** With thousands separators; an empty value and 0 are returned unchanged. */
export const NUM_FORMATTER = (value: Shown): Shown => (value ? groupThousands(decimalText(value)) : value)

/** Like NUM_FORMATTER, but a text that is no number is also returned unchanged. */
export const FMONEYNoDecimal = (value: Shown): Shown => (Number(value) ? NUM_FORMATTER(value) : value)

/** For tables whose columns come from the server: only quantities and amounts get separators. */
export function thousandFilter(value: Shown, field?: string): Shown {
  // "discont" is how the back end spells it.
  return !field || /qty|price|amount|discont|balance/i.test(field) ? FMONEYNoDecimal(value) : value
}

/** With thousands separators; "-" for a missing value, or one that is no number. */
export const numberToCurrencyNo = (value: Shown): string =>
  value == null || value === '' || Number.isNaN(Number(value)) ? '-' : groupThousands(decimalText(value))

/** An amount in units of ten thousand: above 10,000 cut to two decimals, up to that rounded and without its unit. */
export function keepTwoDecimalFull(value: unknown, unit = 0, decimals = 2): string | number {
  if (typeof value !== 'number' || Number.isNaN(value)) return 0
  if (value < 0) return `-${keepTwoDecimalFull(-value, unit, decimals)}`
  if (value <= 10_000) return (value / 10_000).toFixed(2)
  const cut = Math.floor(value / 100) / 100
  return SET_DECIMAL_PLACES(cut, decimals, '1', { onlyAddZero: true }) + (unit ? '万' : '')
}
