import { next } from '../engine/bills'
import { total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { pictureOf } from '../world/goodsPictures'
import { tillGoods } from './goods'
import { notePrices, sentOrder } from './sentOrder'

/** An order on hold at the counter. Its goods stay in stock, but nobody else can sell them. */
export interface Hold extends Fields {
  id: number
  billCode: string
  detailList: Fields[]
}

/** On hold since yesterday evening, because the customer had forgotten the wallet. */
function yesterday(world: World): Hold[] {
  const skus = catalogue(world)
    .skus.filter((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled)
    .slice(-2)
  const detailList = skus.map((sku, index) => ({
    ...tillGoods(sku),
    img: pictureOf(sku.productId),
    seq: index + 1,
    saleTypeID: 4,
    payPrice: sku.retailPrice,
    payamount: sku.retailPrice,
    employeeId: 1002,
    employeeName: '李敏',
  }))
  const payamount = total(detailList, 'payamount')
  return [
    {
      id: 700_001,
      billCode: 'XS202600009001',
      billDate: new Date(Date.now() - 86_400_000).toISOString(),
      ouID: 3,
      shopID: 11,
      stockID: 21,
      counterID: 111,
      isPending: true,
      saleTypeId: 4,
      employeeID: 1002,
      employeeName: '李敏',
      memberName: '王女士',
      qty: skus.length,
      totalAmount: payamount,
      payamount,
      remark: '',
      smallTicketNo: '',
      detailList,
    },
  ]
}

export const holds = (world: World) => world.keep('posHolds', () => yesterday(world))
export const findHold = (world: World, id: unknown) => holds(world).find((hold) => hold.id === Number(id))

export function endHold(world: World, id: unknown) {
  const at = holds(world).findIndex((hold) => hold.id === Number(id))
  if (at >= 0) holds(world).splice(at, 1)
}

/** Puts a sale on hold. It replaces the held order that it continues, or an earlier copy of the same request. */
export function holdOrder(world: World, input: Fields) {
  const sale = sentOrder(input)
  if (!sale.isPending || !sale.detailList?.length) refuse('挂单没有商品')
  const existingHold = sale.id
    ? (findHold(world, sale.id) ?? refuse('该挂单已结算或删除'))
    : holds(world).find(({ billCode }) => billCode === sale.billCode)
  notePrices(world, input)
  const hold: Hold = {
    ...(sale as Hold),
    id: existingHold?.id ?? next(world, 'posHold', 700_002),
  }
  if (existingHold) Object.assign(existingHold, hold)
  else holds(world).push(hold)
  return hold.id
}

/** Pieces of a SKU on hold in a warehouse, without those of the current order. */
export const heldQty = (world: World, { skuId, stockId, billCode }: Fields) =>
  holds(world)
    .filter((hold) => hold.stockID === Number(stockId) && hold.billCode !== billCode)
    .flatMap((hold) => hold.detailList)
    .reduce((sum, line) => sum + (Number(line.skuId) === Number(skuId) ? Number(line.qty) : 0), 0)
