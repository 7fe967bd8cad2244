import { stock } from '../engine/stock'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { equipment, type Machine } from '../world/machines'

export const machinesOf = (world: World, ouId?: unknown) =>
  equipment(world).machines.filter((machine) => ouId === undefined || machine.ouId === Number(ouId))
export const supplyStock = (world: World, ouId: unknown) =>
  equipment(world).places.find(({ id }) => id === Number(ouId) * 100) ?? refuse('场域没有设置备货仓')

export const qtyIn = (world: World, { stockId }: Machine, skuId: number) => stock(world).qty(stockId, skuId)
export const lackOf = (world: World, machine: Machine, { skuId, maxStock }: Machine['slots'][number]) =>
  Math.max(0, maxStock - qtyIn(world, machine, skuId))

export function machineRow(world: World, machine: Machine, withSlots: boolean) {
  const { sku } = catalogue(world)
  const lacks = machine.slots.map((slot) => lackOf(world, machine, slot)).filter((lack) => lack > 0)
  const slots = machine.slots.map((slot) => {
    const { productId, productName, barcode } = sku(slot.skuId)
    return {
      ...slot,
      stock: qtyIn(world, machine, slot.skuId),
      productId,
      productName,
      barcode,
      productImgUrl: `goods/${productId}.svg`,
    }
  })
  return {
    ...machine,
    slots: withSlots ? slots : undefined,
    outOfStockGoodsCount: lacks.length,
    outOfStockGoodsQty: lacks.reduce((sum, lack) => sum + lack, 0),
  }
}
