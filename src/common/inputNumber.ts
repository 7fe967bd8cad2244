import { decimalText } from './digits'

/** Chinese keyboards write "。" for the point, and full-width digits: without this, 120。5 would become 1,205. */
export const plainDigits = (text: string) =>
  text.replace(/。/g, '.').replace(/[．－０-９]/g, (char) => String.fromCharCode(char.charCodeAt(0) - 0xfee0))

const typedText = (value: unknown) =>
  typeof value === 'number' ? decimalText(value) : plainDigits(String(value ?? ''))

/** Only the first point counts as a decimal point. "12." stays as it is, so that the user can continue typing. */
function cut(text: string, integerLength: number, decimalLength: number) {
  const [whole, ...decimals] = text.split('.')
  const kept = whole.slice(0, integerLength)
  return decimals.length ? `${kept}.${decimals.join('').slice(0, decimalLength)}` : kept
}

/** Limits a number to these bounds. */
function bounded(text: string, min: number, max: number) {
  if (text && Number(text) > max) return max
  return text && Number(text) < min ? min : text
}

export interface NumberInputOptions {
  max?: number
  min?: number
  /** The most characters before the point, including a minus sign. */
  integerLen?: number
  decimalLen?: number
  /** Pads the number to this many decimals at once. */
  saveDecimal?: number
  /** Texts that count as empty. */
  forbidden?: string[]
}

function clean(typed: string, options: NumberInputOptions): string | number {
  const { max = Infinity, min = -Infinity, forbidden = [] } = options
  const { integerLen = Infinity, decimalLen = 0, saveDecimal = 0 } = options
  if (forbidden.includes(typed)) return ''
  let text = typed.replace(/[^\d.-]/g, '')
  if (decimalLen <= 0) text = text.replace(/\./g, '')
  if (min >= 0) text = text.replace(/-/g, '')
  // If the whole part equals the largest value, there can be no decimals.
  if (text.split('.')[0] === String(max)) text = text.replace(/\./g, '')
  text = cut(text.replace(/^\.+/, '').replace(/(?!^)-/g, ''), integerLen, decimalLen)

  const value = bounded(text, min, max)
  if (value === '' || Number.isNaN(Number(value))) return value // nothing yet, or only a sign
  if (saveDecimal > 0) return Number(value).toFixed(saveDecimal)
  return /^0+$/.test(String(value)) ? 0 : value
}

/** Cleans a typed number in the record that holds it. Called on every input. */
export function INPUT_NUMBER<T extends object>(record: T, field: keyof T, options: NumberInputOptions = {}) {
  record[field] = clean(typedText(record[field]), options) as T[keyof T]
}

/**
 * Cleans what a field shows after a key, and returns its number. A point stays visible even where no decimals are allowed:
 * else typing 3.5 would give 35, and .75 would give 75.
 */
export function typedNumber(input: { value: string }, options: NumberInputOptions): string | number {
  const text = plainDigits(input.value)
  const [whole, ...decimals] = text.split('.')
  const point = !options.decimalLen && decimals.length ? '.' : ''
  const field: { text: string | number } = { text: point ? whole : text.replace(/^\./, '0.') }
  INPUT_NUMBER(field, 'text', options)
  input.value = field.text + point
  return field.text
}

interface PosNumberOptions {
  max?: number
  min?: number
  integerLength?: number
  decimalLength?: number
}

/** The till's rules for typed numbers. Unlike INPUT_NUMBER it writes nothing back, and leaves "00" as typed. */
export function systemFormatNumber(value: string | number, options: PosNumberOptions = {}): string | number {
  const { max = Infinity, min = -Infinity, integerLength = Infinity, decimalLength = 0 } = options
  let text = typedText(value)
  if (text === '-' || text === '-.') return min < 0 ? '-' : ''
  // If the text has three or more characters, the sign isn't counted as a digit, and is removed if negative numbers
  // aren't allowed.
  const signed = text.length > 2 && text.startsWith('-')
  if (signed) text = text.replace(/[^\d.]/g, '')
  text = text
    .replace(/^\./, '')
    .replace(/[^\d.-]/g, '')
    .replace(/(?!^)-/g, '')
  // Cuts off the decimals and not just the point, because a pasted price of 249.50 would otherwise become 24950.
  if (decimalLength === 0) text = text.replace(/\..*/, '')
  return bounded((signed && min < 0 ? '-' : '') + cut(text, integerLength, decimalLength), min, max)
}
