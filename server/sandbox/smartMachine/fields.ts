import { stock } from '../engine/stock'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/** Houses in which machines sell and robots carry. */
export const fields = [
  { id: 71, ouName: '西湖宾馆' },
  { id: 72, ouName: '湖滨酒店' },
]
export const floors = ['1F', '2F', '3F']

export interface Machine {
  id: number
  ouId: number
  vendorCode: string
  mapName: string
  /** 1 is well; 0 and 2 are not. */
  connStatus: number
  /** A machine is a warehouse. */
  stockId: number
  stockCode: string
  slots: { id: number; locationCode: string; skuId: number; maxStock: number }[]
}

interface Place {
  id: number
  stockName: string
}

const sold = ['棉袜三双装', '鲜榨橙汁', '帆布购物袋', '棒球帽', '羊毛围巾', '美式咖啡']
/** What lies in the slots when the sandbox starts: the second machine lacks some. */
const filled = [
  [8, 8, 8, 8, 8, 8],
  [8, 2, 0, 8, 8, 5],
  [8, 8, 8, 8, 8, 8],
]

/** The machines of a field, and the warehouse from which they are filled. */
function equipped(world: World) {
  const { skus } = catalogue(world)
  const goods = sold.map((name) => skus.find(({ productName }) => productName === name)!.skuId)
  const machines = fields.flatMap(({ id: ouId }) =>
    floors.map((floor, index): Machine => {
      const id = ouId * 10 + index + 1
      return {
        id,
        ouId,
        vendorCode: `ZF${id}`,
        mapName: `${floor} 电梯厅`,
        connStatus: 1,
        stockId: id * 10,
        stockCode: `ZF${id}`,
        slots: goods.map((skuId, at) => ({ id: id * 10 + at, locationCode: `A${at + 1}`, skuId, maxStock: 8 })),
      }
    }),
  )
  const week = Date.now() - 7 * 86_400_000
  const opening = machines.flatMap(({ stockId, slots }, index) =>
    slots.map(({ skuId }, at) => ({ stockId, skuId, batchNo: '', codes: [], qty: filled[index % 3][at] })),
  )
  const supplies = fields.map(({ id, ouName }): Place => ({ id: id * 100, stockName: `${ouName}备货仓` }))
  stock(world).apply(
    [
      ...opening,
      ...supplies.map(({ id: stockId }) => ({ stockId, skuId: goods[0], batchNo: '', codes: [], qty: 3 })),
    ].filter(({ qty }) => qty),
    { at: week },
  )
  return {
    machines,
    places: [...supplies, ...machines.map(({ stockId: id, vendorCode }) => ({ id, stockName: vendorCode }))],
  }
}
const equipment = (world: World) => world.keep('fields', () => equipped(world))

export const machinesOf = (world: World, ouId?: unknown) =>
  equipment(world).machines.filter((machine) => ouId === undefined || machine.ouId === Number(ouId))
export const supplyStock = (world: World, ouId: unknown) =>
  equipment(world).places.find(({ id }) => id === Number(ouId) * 100) ?? refuse('场域没有设置备货仓')
/** Machines and their supplies are no warehouses that a shop would know. */
export const placeName = (world: World, id: unknown) =>
  world.keep('fields', () => equipped(world)).places.find((place) => place.id === Number(id))?.stockName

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
