import { DigitalTypeParameters } from '../counter/parameters'
import { inFirst, inSecond, isSame, type Activity } from './activity'
import { saleTypes, type CartLine } from '../sale/sale'

/** The promotion by which a line lets other goods be bought cheaper, and whether the line meets it. */
export function earnsBy(line: CartLine): { activity?: Activity; isMet: boolean } {
  if (line.qty <= 0 || line.saleTypeID === saleTypes.gift || !(line.activiteId > 0 && Number(line.swapProductQty) > 0))
    return { isMet: false }
  return line.activiteId1 > 0 && line.activiteTypeId1 === DigitalTypeParameters('SD0074')
    ? { activity: inSecond(line), isMet: !!line.matchRule1 }
    : { activity: inFirst(line), isMet: !!line.matchRule }
}

/** Marks only those goods bought cheaper that exceed what the lines they depend on allow. */
export function markAddOns(lines: CartLine[]): CartLine[] {
  const addOns = lines.filter((line) => line.qty > 0 && line.saleTypeID === saleTypes.gift && line.activiteId > 0)
  if (!addOns.length) return lines
  const allowances = new Map<string, { activity: Activity; allowed: number }>()
  const allow = (activity: Activity, allowed: number) =>
    allowances.set(`${activity.activityTypeId}/${activity.activityId}`, { activity, allowed })
  const claimed: Activity[] = []
  for (const line of lines) {
    const { activity, isMet } = earnsBy(line)
    if (!activity) continue
    claimed.push(activity)
    const count = addOns.reduce((sum, other) => (isSame(inFirst(other), activity) ? sum + other.qty : sum), 0)
    const allowed = isMet ? Number(line.swapProductQty) : 0
    if (allowed < count) allow(activity, allowed)
  }
  for (const line of addOns) {
    const activity = inFirst(line)!
    if (!claimed.some((other) => isSame(other, activity))) allow(activity, 0)
  }
  const beyond = new Set<CartLine>()
  for (const { activity, allowed } of allowances.values()) {
    let accepted = 0
    for (const line of addOns) {
      if (!isSame(inFirst(line), activity) && !isSame(inSecond(line), activity)) continue
      // Goods that the customer keeps from a sold order were allowed by that order.
      if (line.sourceBillNo || accepted < allowed) accepted += line.qty
      else beyond.add(line)
    }
  }
  return lines.map((line): CartLine =>
    beyond.has(line) === !!line.exchangeNotSatisfied ? line : { ...line, exchangeNotSatisfied: beyond.has(line) },
  )
}
