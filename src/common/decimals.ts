import { decimalText } from './digits'
import { withoutNoise } from './withoutNoise'

/** Increases the last digit by one, away from zero: "1.29" → "1.30", "-9.99" → "-10.00". */
const raise = (text: string) =>
  text.replace(/(\d?)([9.]*)$/, (_end, digit: string, nines: string) => Number(digit) + 1 + nines.replace(/9/g, '0'))

/**
 * Returns a value with this many decimals. Mode "1" cuts off further decimals. Any other mode rounds up if the first
 * digit that is cut off is greater than the mode minus 2. A value that already has this many decimals stays a number or
 * a text, except that mode "1" with 0 places always returns a text. If `places` is undefined or an empty text, every
 * value is returned unchanged. Services return `null` if nobody has set the parameter; the value then gets two decimals.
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

  const wantedPlaces = places === '' ? NaN : Number(places === null ? 2 : places)
  const cuts = String(mode || '1') === '1'
  if (Number.isNaN(wantedPlaces)) return value
  const exact = typeof value === 'number' ? withoutNoise(value) : value
  if (onlyAddZero && decimals.length > wantedPlaces) return exact
  if (cuts && wantedPlaces === 0) return whole
  if (decimals.length === wantedPlaces) return exact
  if (decimals.length < wantedPlaces) return `${whole}.${decimals.padEnd(wantedPlaces, '0')}`

  const cutText = wantedPlaces === 0 ? whole : `${whole}.${decimals.slice(0, wantedPlaces)}`
  const result = !cuts && Number(decimals[wantedPlaces]) > Number(mode) - 2 ? raise(cutText) : cutText
  // Adding 0 turns "-0" into 0.
  return wantedPlaces === 0 ? Number(result) + 0 : result
}
