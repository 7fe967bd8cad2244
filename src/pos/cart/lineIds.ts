import type { CartLine } from '../sale/sale'

/** An id that no other line of any sale has. A counter would start again after a reload, which keeps the cart. */
const newId = () => Math.random().toString(36).slice(2)

/**
 * Gives an id to each line that has none, and to each copy, such as the second part of a split line. The first part
 * keeps the line's id.
 */
export function withIds(lines: CartLine[]): CartLine[] {
  const takenIds = new Set<string>()
  const linesWithIds = lines.map((line) => {
    const now = line.lineId && !takenIds.has(line.lineId) ? line : { ...line, lineId: newId() }
    takenIds.add(now.lineId)
    return now
  })
  return linesWithIds.some((line, at) => line !== lines[at]) ? linesWithIds : lines
}
