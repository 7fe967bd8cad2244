import type { CartLine } from './sale'

/** What is made of a line, made once and frozen: lines never change, and a long cart goes out and is kept after each tap. */
export function perLine<T>(make: (line: CartLine) => T) {
  const made = new WeakMap<CartLine, Readonly<T>>()
  return (line: CartLine) => {
    if (!made.has(line)) made.set(line, Object.freeze(make(line)))
    return made.get(line)!
  }
}
