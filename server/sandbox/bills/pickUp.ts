import { billCode, next } from '../engine/bills'
import { goodsOf, total } from '../engine/views'
import { refuse } from '../service'
import type { World } from '../world'
import { goods } from '../world/goods'

export interface PickUpBox {
  id: number
  boxCode: string
  /** 1 open, 2 sealed. Only sealed boxes have lines here, since the device keeps the lines of an open box. */
  sealedBoxStatus: 1 | 2
  lines: { skuId: number; pickUpQty: number; productUniqueCodes: string[] }[]
}

/** Goods that somebody has picked, to be packed into boxes. */
export interface PickUpOrder {
  id: number
  billCode: string
  ouId: number
  /** 1 waits, 2 is being packed, 3 is packed. */
  pickUpStatus: 1 | 2 | 3
  businessErrorMes: string
  lines: { skuId: number; qty: number }[]
  boxes: PickUpBox[]
}

const demo: [daysAgo: number, lines: [article: number, qty: number][], warning?: string][] = [
  [
    1,
    [
      [0, 12],
      [3, 8],
      [12, 20],
      [60, 2],
    ],
    '部分商品已被其它单据占用，请先核对库存',
  ],
  [
    0,
    [
      [1, 2],
      [5, 1],
      [20, 3],
    ],
  ],
]

export const pickUpOrders = (world: World) =>
  world.keep('pickUpOrders', () =>
    demo.map(([daysAgo, lines, businessErrorMes = '']): PickUpOrder => ({
      id: next(world, 'bill', 5001),
      billCode: billCode(world, 'JH', new Date(Date.now() - daysAgo * 86_400_000)),
      ouId: world.group.ouId,
      pickUpStatus: 1,
      businessErrorMes,
      lines: lines.map(([article, qty]) => ({ skuId: goods(world).skus[article].skuId, qty })),
      boxes: [],
    })),
  )

export const findPickUp = (world: World, key: unknown) =>
  pickUpOrders(world).find(
    ({ id, billCode }) => id === Number(key) || billCode.toLowerCase() === String(key).trim().toLowerCase(),
  ) ?? refuse('拣货单不存在')

export function findOpenPickUp(world: World, key: unknown) {
  const order = findPickUp(world, key)
  return order.pickUpStatus === 3 ? refuse('拣货单已装箱完成') : order
}

export const boxOf = (order: PickUpOrder, id: unknown) =>
  order.boxes.find((box) => box.id === Number(id)) ?? refuse('箱号不存在')

/** The packed pieces of a SKU, or of all SKUs. The box `without` isn't counted. */
export const packed = ({ boxes }: PickUpOrder, skuId?: number, without?: PickUpBox) =>
  total(
    boxes
      .filter((box) => box !== without)
      .flatMap(({ lines }) => lines)
      .filter((line) => !skuId || line.skuId === skuId),
    'pickUpQty',
  )

/** Refuses unique codes that are already packed in another box, since each stands for one piece. */
export function refuseCodes(order: PickUpOrder, box: PickUpBox, lines: PickUpBox['lines']) {
  const elsewhere = order.boxes
    .filter((other) => other !== box)
    .flatMap((other) => other.lines.flatMap(({ productUniqueCodes }) => productUniqueCodes))
  const known = lines.flatMap((line) => line.productUniqueCodes).find((code) => elsewhere.includes(code))
  if (known) refuse(`唯一码 ${known} 已在其他箱中`)
}

export const pickUpView = (order: PickUpOrder) => ({
  id: order.id,
  ouId: order.ouId,
  outOuId: order.ouId,
  pickUpStatus: order.pickUpStatus,
  qty: total(order.lines, 'qty'),
  pickUpQty: packed(order),
  boxQty: order.boxes.length,
  isBusinessError: !!order.businessErrorMes,
  businessErrorMes: order.businessErrorMes,
})

export const boxView = ({ id, boxCode, sealedBoxStatus, lines }: PickUpBox) => ({
  id,
  boxCode,
  sealedBoxStatus,
  qty: total(lines, 'pickUpQty'),
})

export function pickUpLine(world: World, { skuId, qty }: PickUpOrder['lines'][number]) {
  const {
    skuCode,
    barcode,
    productId,
    productCode,
    productName,
    spec,
    unitName: unit,
    brandName,
  } = goodsOf(world, { skuId })
  return { skuId, skuCode, barcode, productId, productCode, productName, spec, unit, brandName, categoryName: '', qty }
}
