import { decimalText } from './digits'

/** One more in the last digit, away from zero: "1.29" → "1.30", "-9.99" → "-10.00". */
const raise = (text: string) =>
  text.replace(/(\d?)([9.]*)$/, (_end, digit: string, nines: string) => Number(digit) + 1 + nines.replace(/9/g, '0'))

/**
 * A value with this many decimals. Mode "1" cuts off the others; any other mode rounds up when the first digit that is cut
 * off is greater than the mode less 2. A value that already has that many is returned unchanged, number or text; so is any
 * value while the parameter with its decimals is missing: an empty text is none. Services store `null` where nobody has set
 * them: then there are two.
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
