import { catalogue } from './catalogue'
import type { World } from './index'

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
  /** 1 means that the machine works, 0 and 2 that it doesn't. */
  connStatus: number
  /** Each machine is a warehouse of its own. */
  stockId: number
  stockCode: string
  slots: { id: number; locationCode: string; skuId: number; maxStock: number }[]
}

interface Place {
  id: number
  stockName: string
}

const productNames = ['棉袜三双装', '鲜榨橙汁', '帆布购物袋', '棒球帽', '羊毛围巾', '美式咖啡']
/** What lies in the slots when the sandbox starts: the second machine lacks some. */
const filled = [
  [8, 8, 8, 8, 8, 8],
  [8, 2, 0, 8, 8, 5],
  [8, 8, 8, 8, 8, 8],
]

/** The machines of each field, and the warehouse from which they are filled. */
function equipped(world: Pick<World, 'keep'>) {
  const { skus } = catalogue(world)
  const goods = productNames.map((name) => skus.find(({ productName }) => productName === name)!.skuId)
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
  const supplies = fields.map(({ id, ouName }): Place => ({ id: id * 100, stockName: `${ouName}备货仓` }))
  const warehouses = fields.map(({ id: ouId, ouName }) => ({ id: ouId * 100 + 1, stockName: `${ouName}总仓`, ouId }))
  return {
    machines,
    supplies,
    /** The warehouses to which goods are returned. Only the house itself knows its warehouse. */
    warehouses,
    places: [
      ...supplies,
      ...warehouses,
      ...machines.map(({ stockId: id, vendorCode }) => ({ id, stockName: vendorCode })),
    ],
  }
}
export const equipment = (world: Pick<World, 'keep'>) => world.keep('fields', () => equipped(world))

/** The name of a machine, or of a house's supplies or warehouse, which aren't among the warehouses that shops know. */
export const placeName = (world: Pick<World, 'keep'>, id: unknown) =>
  equipment(world).places.find((place) => place.id === Number(id))?.stockName

/** What lies in the machines, and in the supplies beside them, when the sandbox starts. */
export function fillings(world: Pick<World, 'keep'>) {
  const { machines, supplies } = equipment(world)
  const [{ slots }] = machines
  const rows = [
    ...machines.flatMap((machine, index) =>
      machine.slots.map(({ skuId }, at) => ({ stockId: machine.stockId, skuId, qty: filled[index % 3][at] })),
    ),
    ...supplies.map(({ id }) => ({ stockId: id, skuId: slots[0].skuId, qty: 3 })),
  ]
  return rows.filter(({ qty }) => qty).map((row) => ({ ...row, batchNo: '', codes: [] }))
}
