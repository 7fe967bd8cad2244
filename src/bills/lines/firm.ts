import type { BillLine } from '../line'

const copies = new WeakMap<BillLine, BillLine>()

/**
 * The line as it is now, in a copy that never changes: what the device keeps of it is written once. A line that is still the
 * same has the same copy.
 */
export function firm(line: BillLine): BillLine {
  const last = copies.get(line)
  if (last && isSameLine(last, line)) return last
  const copy = Object.freeze({ ...line })
  copies.set(line, copy)
  return copy
}

function isSameLine(last: BillLine, line: BillLine) {
  for (const field in line) if (line[field] !== last[field]) return false
  for (const field in last) if (!(field in line)) return false
  return true
}
