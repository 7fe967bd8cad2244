import { decimalText, groupThousands } from './digits'
import { FLOAT_CALC } from './floatCalc'
import { withoutNoise } from './withoutNoise'

const inRange = (decimals: number | undefined, fallback: number) =>
  decimals !== undefined && decimals >= 0 && decimals <= 20 ? decimals : fallback

/** Cuts off decimals. A number that is written with an exponent stays as it is. */
function cut(amount: number, decimals: number) {
  const text = String(amount || 0)
  if (text.includes('e')) return amount
  const [whole, rest = ''] = text.split('.')
  // Adding 0 turns "-0" into 0.
  return Number(`${whole}.${rest.slice(0, decimals)}`) + 0
}

/**
 * Rounds an amount by the retailer's method. 0 rounds to the nearest, and returns a text with all decimals. 1 rounds up
 * and 2 rounds down, and both return a number. For negative amounts, 1 and 2 just cut off further decimals.
 */
export function AMONTDECIMAL(value: number | string, decimals?: number, method?: 0): string
export function AMONTDECIMAL(value: number | string, decimals: number, method: 1 | 2): number
export function AMONTDECIMAL(value: number | string, decimals: number, method: number): string | number | undefined
export function AMONTDECIMAL(value: number | string, decimals = 2, method = 0): string | number | undefined {
  const amount = withoutNoise(Number(value))
  if (method === 0) return amount.toFixed(decimals)
  if (method !== 1 && method !== 2) return undefined
  const down = cut(amount, decimals)
  return method === 1 && down < amount ? FLOAT_CALC.add(down, `1e-${decimals}`) : down
}

/** A fixed number of decimals, without separators. */
export const KEEPDECIMALDIGITS = (value: string | number, decimals?: number) =>
  withoutNoise(Number(value)).toFixed(inRange(decimals, 0))

/** A discount in tenths of the price, as shops say it: 0.85 is "8.5" (折). Some services already send the 8.5. */
export const tenthsText = (part: number) => String(rounded(part > 1 ? part : part * 10))

/** Rounded to the nearest, without trailing zeros: calculated prices have more decimals than amounts of money. */
export const rounded = (value: unknown, decimals = 2) => Number(AMONTDECIMAL(Number(value) || 0, decimals))

/** A fixed number of decimals, with thousands separators; also reads texts that have separators. */
export function FMONEY(value: string | number, decimals?: number): string {
  const number = typeof value === 'number' ? value : parseFloat(value.replace(/[^\d.-]/g, ''))
  return groupThousands(number.toFixed(inRange(decimals, 2)))
}

let currencySign: () => string | undefined = () => undefined

/** Sets the function that returns the sign of the currency in which the user works. Without a sign, "¥" is used. */
export function setCurrencySign(read: () => string | undefined) {
  currencySign = read
}
/** Some back ends send the full-width sign. */
const narrow = (sign: string) => sign.replace('￥', '¥')
export const ownCurrencySign = () => narrow(currencySign() || '¥')

/** An amount as users read it: "¥25,974.91", "-¥12.00". An unknown one is "-", and a mask such as "***" stays. */
export function moneyText(value: string | number | null | undefined, sign = ownCurrencySign(), decimals = 2): string {
  const given = typeof value === 'string' ? value.trim() : value
  const amount = Number(String(given ?? '').replaceAll(',', '') || NaN)
  if (Number.isNaN(amount)) return (typeof given === 'string' && given) || '-'
  const text = FMONEY(Math.abs(amount), decimals)
  return (amount < 0 && /[1-9]/.test(text) ? '-' : '') + narrow(sign) + text
}

/** A price with all its decimals, because sewing buttons may cost less than a cent. It has at least two. */
export function priceText(value: unknown): string {
  const price = rounded(value, 6)
  return FMONEY(price, Math.max(String(price).split('.')[1]?.length ?? 0, 2))
}

/** The decimals of a unit price: fewer for large quantities, so that price times quantity stays exact. */
export function keepDigits(price: number, quantity: number | string): number {
  const limit = String(quantity).replace(/\D/g, '').length + 2
  const [, decimals = ''] = decimalText(price).split('.')
  return Math.min(decimals.length, limit)
}
