import { DigitalTypeParameters } from '../counter/parameters'
import { firstActivity, secondActivity, isSameActivity, type Activity } from './activity'
import { saleTypes, type CartLine } from '../sale/sale'

/** The promotion by which a line lets other goods be bought cheaper, and whether the line meets it. */
export function addOnCondition(line: CartLine): { activity?: Activity; isMet: boolean } {
  if (line.qty <= 0 || line.saleTypeID === saleTypes.gift || !(line.activiteId > 0 && Number(line.swapProductQty) > 0))
    return { isMet: false }
  return line.activiteId1 > 0 && line.activiteTypeId1 === DigitalTypeParameters('SD0074')
    ? { activity: secondActivity(line), isMet: !!line.matchRule1 }
    : { activity: firstActivity(line), isMet: !!line.matchRule }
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
    const { activity, isMet } = addOnCondition(line)
    if (!activity) continue
    claimed.push(activity)
    const count = addOns.reduce(
      (sum, other) => (isSameActivity(firstActivity(other), activity) ? sum + other.qty : sum),
      0,
    )
    const allowed = isMet ? Number(line.swapProductQty) : 0
    if (allowed < count) allow(activity, allowed)
  }
  for (const line of addOns) {
    const activity = firstActivity(line)!
    if (!claimed.some((other) => isSameActivity(other, activity))) allow(activity, 0)
  }
  const excessLines = new Set<CartLine>()
  for (const { activity, allowed } of allowances.values()) {
    let accepted = 0
    for (const line of addOns) {
      if (!isSameActivity(firstActivity(line), activity) && !isSameActivity(secondActivity(line), activity)) continue
      // Goods that the customer keeps from a sold order were allowed by that order.
      if (line.sourceBillNo || accepted < allowed) accepted += line.qty
      else excessLines.add(line)
    }
  }
  return lines.map((line): CartLine =>
    excessLines.has(line) === !!line.exchangeNotSatisfied
      ? line
      : { ...line, exchangeNotSatisfied: excessLines.has(line) },
  )
}
