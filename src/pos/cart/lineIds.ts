import type { CartLine } from '../sale/sale'

/** An id that no other line of any sale has. A counter would start again after a reload, which keeps the cart. */
const newId = () => Math.random().toString(36).slice(2)

/**
 * Gives an id to each line that has none, and to each copy, such as the second part of a split line. The first part
 * keeps the line's id.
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
