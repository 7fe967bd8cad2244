import type { Machine, Slot } from '@/smartMachine'

export interface Filled extends Slot {
  /** What fits into the slot and lies in the supply stock. */
  most: number
  /** What lies there. */
  there: number
}

/** The slots that lack goods. Each takes what fits, as far as the supply lasts; what the user has ticked or typed goes before. */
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
