import type { CartLine } from './sale'

/**
 * Computes a value for each line once, and freezes it: lines never change, and a long cart is sent and stored after
 * each tap.
 */
export function perLine<T>(make: (line: CartLine) => T) {
  const valuesByLine = new WeakMap<CartLine, Readonly<T>>()
  return (line: CartLine) => {
    if (!valuesByLine.has(line)) valuesByLine.set(line, Object.freeze(make(line)))
    return valuesByLine.get(line)!
  }
}
