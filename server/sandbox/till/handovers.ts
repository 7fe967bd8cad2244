import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { employees } from '../world/employees'
import { kindName, salesOf, takings } from './takings'
import { counters } from './tills'
import { momentOf } from '../world/clock'

/** A shift that was handed over, as the till sent it. */
export interface Handover extends Fields {
  id: number
  billCode: string
  saleDate: string
  createdTime: string
  sdPosShiftHandoverStockDtos: { productId: number; skuId: number; bookInventoryQty: number }[]
}

export const handovers = (world: Pick<World, 'keep'>) => world.keep('handovers', () => [] as Handover[])
export const findHandover = (world: Pick<World, 'keep'>, id: unknown) =>
  handovers(world).find((one) => one.id === Number(id)) ?? refuse('交班单不存在')
export const newHandoverCode = (world: World) => billCode(world, 'JB')

/** The sales of a shop's shift since a moment, with their counters and cashiers. */
export function shiftSales(world: World, input: Fields) {
  const since = momentOf(input.saleTIme)
  // Sales are filtered by the time at which the server received them, because a sale may have been on its way during
  // the last handover.
  const sales = salesOf(world, { shopId: Number(input.shopId), from: 0, shiftId: Number(input.classId) }).filter(
    ({ createdTime, billDate }) => Date.parse(String(createdTime ?? billDate)) >= since,
  )
  const ids = (field: string) => [...new Set(sales.map((order) => Number(order[field])))]
  const commonFields = { id: 0, groupId: 1 }
  return {
    sdPosShiftHandoverPaymentDtlDto: takings(sales).map(({ payTypeId, currencyId, currencyName, ...taking }) => ({
      ...commonFields,
      ...taking,
      payTypeID: payTypeId,
      payTypeName: kindName(payTypeId),
      currencyID: currencyId,
      currencyIName: currencyName,
      remark: '',
    })),
    sdPosShiftHandoverCashierDtos: ids('cashierID').map((cashierId) => ({
      ...commonFields,
      cashierId,
      cashierName: employees(world).find(({ id }) => id === cashierId)?.employeeName ?? '',
    })),
    sdPosShiftHandoverCounterDtos: ids('counterID').map((counterId) => ({
      ...commonFields,
      counterId,
      counterName: counters(world).find(({ id }) => id === counterId)?.counterName ?? '',
    })),
  }
}

/** The book stock of a warehouse. */
export function booked(world: World, stockId: number) {
  const products = new Map<
    number,
    {
      productId: number
      productName: string
      productCode: string
      productQty: number
      subDto: { skuId: number; specValueName: string; skuQty: number }[]
    }
  >()
  for (const { skuId, productId, productName, productCode, specName } of catalogue(world).skus) {
    const skuQty = stock(world).qty(stockId, skuId)
    if (!skuQty) continue
    const product = products.get(productId) ?? { productId, productName, productCode, productQty: 0, subDto: [] }
    product.productQty += skuQty
    product.subDto.push({ skuId, specValueName: specName, skuQty })
    products.set(productId, product)
  }
  return [...products.values()]
}

/** The goods that a shift took over. */
export function takenOver(world: World, { sdPosShiftHandoverStockDtos }: Handover) {
  const products = new Map<number, { productName: string; bookInventoryQty: number; node: Fields[] }>()
  for (const { skuId, bookInventoryQty } of sdPosShiftHandoverStockDtos) {
    const { productId, productName, productCode, specName } = catalogue(world).sku(skuId)
    const product = products.get(productId) ?? { productName, bookInventoryQty: 0, node: [] }
    product.bookInventoryQty += bookInventoryQty
    product.node.push({ productCode, skuSpecValue: specName, bookInventoryQty })
    products.set(productId, product)
  }
  return [...products.values()]
}

export function createHandover(world: World, sentHandover: Fields) {
  const all = handovers(world)
  if (!sentHandover.signatureContent) refuse('交班单没有签名')
  if (all.some((one) => one.billCode === sentHandover.billCode)) refuse(`单号 ${sentHandover.billCode} 的交班单已存在`)
  const handover = {
    ...sentHandover,
    id: next(world, 'handover', 1),
    createdTime: new Date().toISOString(),
  } as Handover
  all.push(handover)
  return handover.id
}
