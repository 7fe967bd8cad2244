import { Big } from 'big.js'
import { withoutNoise } from './withoutNoise'

/** A number in full digits: very small and very large ones without an exponent. */
export function decimalText(value: number | string): string {
  const text = String(typeof value === 'number' ? withoutNoise(value) : value)
  return /^-?\d+(\.\d+)?e[+-]?\d{1,3}$/i.test(text) ? new Big(text).toFixed() : text
}

/** Puts "," between groups of three digits before the decimal point. */
export function groupThousands(text: string): string {
  const [whole, ...decimals] = text.split('.')
  return [whole.replace(/\B(?=(\d{3})+$)/g, ','), ...decimals].join('.')
}
