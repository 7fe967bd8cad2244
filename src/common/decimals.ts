import { decimalText } from './digits'

/** Increases the last digit by one, away from zero: "1.29" → "1.30", "-9.99" → "-10.00". */
const raise = (text: string) =>
  text.replace(/(\d?)([9.]*)$/, (_end, digit: string, nines: string) => Number(digit) + 1 + nines.replace(/9/g, '0'))

/**
 * Returns a value with this many decimals. Mode "1" cuts off further decimals. Any other mode rounds up if the first
 * digit that is cut off is greater than the mode minus 2. A value that already has this many decimals is returned
 * unchanged, as a number or a text, except that mode "1" with 0 places always returns a text. If `places` is undefined
 * or an empty text, every value is returned unchanged. Services return `null` if nobody has set the parameter; the
 * value then gets two decimals.
 */
export function SET_DECIMAL_PLACES(
  value: number | string | null | undefined,
  places: number | string | null | undefined,
  mode: number | string = '1',
  { onlyAddZero = false } = {},
): number | string | undefined {
  if (value === '' || value == null) return undefined
  const [whole, decimals = '', ...more] = decimalText(value).split('.')
  if (more.length) throw new Error('number error')

  const wanted = places === '' ? NaN : Number(places === null ? 2 : places)
  const cuts = String(mode || '1') === '1'
  if (Number.isNaN(wanted) || (onlyAddZero && decimals.length > wanted)) return value
  if (cuts && wanted === 0) return whole
  if (decimals.length === wanted) return value
  if (decimals.length < wanted) return `${whole}.${decimals.padEnd(wanted, '0')}`

  const kept = wanted === 0 ? whole : `${whole}.${decimals.slice(0, wanted)}`
  const result = !cuts && Number(decimals[wanted]) > Number(mode) - 2 ? raise(kept) : kept
  // Adding 0 turns "-0" into 0.
  return wanted === 0 ? Number(result) + 0 : result
}
