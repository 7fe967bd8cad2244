import type { Machine, Slot } from '@/smartMachine'

export interface Filled extends Slot {
  /** The quantity that fits into the slot and that the supply still has after the user's quantities for other slots. */
  most: number
  /** The quantity in stock. */
  there: number
}

/**
 * The slots that need goods. The user's own ticks and quantities are applied first. Then each slot gets as much as
 * fits, as long as the supply lasts. Slots that aren't ticked use nothing from the supply.
 */
export function slotsOf(
  machine: Machine | undefined,
  supplies: Map<number, number>,
  changed: Map<number, Partial<Slot>>,
): Filled[] {
  const left = new Map(supplies)
  const spaceIn = ({ maxStock, stock }: Slot) => maxStock - stock
  function take(slot: Slot, wanted = Infinity) {
    const rest = left.get(slot.skuId) ?? 0
    const qty = Math.min(wanted, spaceIn(slot), rest)
    left.set(slot.skuId, rest - qty)
    return qty
  }
  const lacking = (machine?.slots ?? []).filter((slot) => spaceIn(slot) > 0)
  const typed = new Map<number, number>()
  for (const slot of lacking) {
    const { qty, checked } = changed.get(slot.id) ?? {}
    if (qty !== undefined && checked !== false) typed.set(slot.id, take(slot, qty))
  }
  const free = new Map(left)
  return lacking.map((slot) => {
    const own = changed.get(slot.id)
    const most = Math.min(spaceIn(slot), (free.get(slot.skuId) ?? 0) + (typed.get(slot.id) ?? 0))
    const qty = typed.get(slot.id) ?? (own?.checked === false ? Math.min(own.qty ?? most, most) : take(slot))
    return { ...slot, most, there: supplies.get(slot.skuId) ?? 0, checked: qty > 0, ...own, qty }
  })
}
