import { DigitalTypeParameters } from '../counter/parameters'
import { saleTypes, type CartLine } from '../sale/sale'

type Slot = { type: number; id: number }
const first = (line: CartLine): Slot => ({ type: line.activiteTypeId, id: line.activiteId })
const second = (line: CartLine): Slot => ({ type: line.activiteTypeId1, id: line.activiteId1 })
const same = (one: Slot, other: Slot) => one.id === other.id && one.type === other.type

/** Marks the goods bought cheaper that go beyond what the lines they hang on allow, and no others. */
export function markAddOns(lines: CartLine[]): CartLine[] {
  const addOns = lines.filter((line) => line.qty > 0 && line.saleTypeID === saleTypes.gift && line.activiteId > 0)
  if (!addOns.length) return lines
  const allowances = new Map<string, { slot: Slot; allowed: number }>()
  const claimed: Slot[] = []
  for (const line of lines) {
    const swapProductQty = Number(line.swapProductQty) || 0
    if (!(line.qty > 0 && line.saleTypeID !== saleTypes.gift && line.activiteId > 0 && swapProductQty > 0)) continue
    const inSecond = line.activiteId1 > 0 && line.activiteTypeId1 === DigitalTypeParameters('SD0074')
    const slot = inSecond ? second(line) : first(line)
    claimed.push(slot)
    const count = addOns.reduce((sum, other) => (same(first(other), slot) ? sum + other.qty : sum), 0)
    const allowed = (inSecond ? line.matchRule1 : line.matchRule) ? swapProductQty : 0
    if (allowed < count) allowances.set(`${slot.type}/${slot.id}`, { slot, allowed })
  }
  for (const line of addOns) {
    const slot = first(line)
    if (!claimed.some((other) => same(other, slot))) allowances.set(`${slot.type}/${slot.id}`, { slot, allowed: 0 })
  }
  const beyond = new Set<CartLine>()
  for (const { slot, allowed } of allowances.values()) {
    let accepted = 0
    for (const line of addOns) {
      if (!same(first(line), slot) && !(line.activiteId1 > 0 && same(second(line), slot))) continue
      // Goods that the customer keeps of a sold order were earned there.
      if (line.sourceBillNo || accepted < allowed) accepted += line.qty
      else beyond.add(line)
    }
  }
  return lines.map((line): CartLine =>
    beyond.has(line) === !!line.exchangeNotSatisfied ? line : { ...line, exchangeNotSatisfied: beyond.has(line) },
  )
}
