import type { CartLine } from '../sale/sale'

/** No other line of any sale has it: a reload keeps the cart, and begins this file anew. */
const newId = () => Math.random().toString(36).slice(2)

/**
 * Gives an id to each line that has none, and to each copy, such as the second part of a line that was split. The first
 * part is still the line.
 */
export function withIds(lines: CartLine[]): CartLine[] {
  const taken = new Set<string>()
  const own = lines.map((line) => {
    const now = line.lineId && !taken.has(line.lineId) ? line : { ...line, lineId: newId() }
    taken.add(now.lineId)
    return now
  })
  return own.some((line, at) => line !== lines[at]) ? own : lines
}
