import type { Machine, Slot } from '@/smartMachine'

export interface Filled extends Slot {
  /** The quantity that fits into the slot and that the supply still has after the user's quantities for other slots. */
  maxQty: number
  /** The quantity that the supply has. */
  supplyQty: number
}

/**
 * The slots that need goods. The user's own ticks and quantities are applied first. Then each slot gets as much as
 * fits, as long as the supply lasts. Slots that aren't ticked use nothing from the supply.
 */
export function slotsOf(
  machine: Machine | undefined,
  supplies: Map<number, number>,
  changesBySlot: Map<number, Partial<Slot>>,
): Filled[] {
  const remainingBySku = new Map(supplies)
  const spaceIn = ({ maxStock, stock }: Slot) => maxStock - stock
  function take(slot: Slot, wanted = Infinity) {
    const rest = remainingBySku.get(slot.skuId) ?? 0
    const qty = Math.min(wanted, spaceIn(slot), rest)
    remainingBySku.set(slot.skuId, rest - qty)
    return qty
  }
  const slotsToFill = (machine?.slots ?? []).filter((slot) => spaceIn(slot) > 0)
  const typedQtyBySlot = new Map<number, number>()
  for (const slot of slotsToFill) {
    const { qty, checked } = changesBySlot.get(slot.id) ?? {}
    if (qty !== undefined && checked !== false) typedQtyBySlot.set(slot.id, take(slot, qty))
  }
  const freeBySku = new Map(remainingBySku)
  return slotsToFill.map((slot) => {
    const change = changesBySlot.get(slot.id)
    const maxQty = Math.min(spaceIn(slot), (freeBySku.get(slot.skuId) ?? 0) + (typedQtyBySlot.get(slot.id) ?? 0))
    const qty =
      typedQtyBySlot.get(slot.id) ?? (change?.checked === false ? Math.min(change.qty ?? maxQty, maxQty) : take(slot))
    return { ...slot, maxQty, supplyQty: supplies.get(slot.skuId) ?? 0, checked: qty > 0, ...change, qty }
  })
}
