import type { Machine, Slot } from '@/smartMachine'

export interface Filled extends Slot {
  /** The quantity that fits into the slot and is in the supply stock. */
  most: number
  /** The quantity in stock. */
  there: number
}

/** The slots that need goods. Each gets what fits, as long as the supply lasts; the user's own ticks and quantities come first. */
export function slotsOf(
  machine: Machine | undefined,
  supplies: Map<number, number>,
  changed: Map<number, Partial<Slot>>,
): Filled[] {
  const left = new Map(supplies)
  return (machine?.slots ?? [])
    .filter(({ maxStock, stock }) => maxStock > stock)
    .map((slot) => {
      const [there, rest] = [supplies.get(slot.skuId) ?? 0, left.get(slot.skuId) ?? 0]
      const most = Math.min(slot.maxStock - slot.stock, there)
      const qty = Math.min(changed.get(slot.id)?.qty ?? rest, most)
      left.set(slot.skuId, Math.max(0, rest - qty))
      return { ...slot, most, there, checked: qty > 0, ...changed.get(slot.id), qty }
    })
}
