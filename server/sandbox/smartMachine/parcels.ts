import { onlineOrders } from '../bills/onlineOrder'
import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { stocks } from '../world/stocks'
import { advance, orders } from './robotOrders'
import { buttonsOf } from './robotSteps'

const orderOf = (world: World, transCode: unknown) =>
  orders(world).find(({ orderNo }) => orderNo === transCode) ?? refuse('订单不存在')

/** The warehouses that have all goods of an order. */
export function stocksFor(world: World, transCode: unknown) {
  const { goods } = orderOf(world, transCode)
  return stocks(world)
    .filter(
      ({ id, customerSupplierId, isDefective }) =>
        !customerSupplierId &&
        !isDefective &&
        goods.length &&
        goods.every(({ skuId, qty }) => stock(world).qty(id, skuId) >= qty),
    )
    .map(({ id: stockId, ouId }) => ({
      cloudTacticId: 1,
      ouId,
      stockId,
      qty: Math.min(...goods.map(({ skuId }) => stock(world).qty(stockId, skuId))),
    }))
}

/** Lets a warehouse send the goods instead of the machine. An order has one parcel, which can be changed until it is shipped. */
export function dispatch(world: World, { transCode, deliveryStockId }: Fields) {
  advance(world)
  const order = orderOf(world, transCode)
  const allOnlineOrders = onlineOrders(world)
  const existingParcel = allOnlineOrders.find((parcel) => parcel.transCode === transCode)
  if (existingParcel?.isShipped) refuse('商品已经从仓库发出')
  if (order.state === 'done' || order.state === 'cancelled') refuse('订单已结束')
  // A colleague has sent another robot meanwhile.
  if (!buttonsOf(order).some((button) => button === 2 || button === 4)) refuse('订单正在配送，不能改到仓库发货')
  if (!stocksFor(world, transCode).some(({ stockId }) => stockId === Number(deliveryStockId)))
    refuse('这个仓库没有足够的商品')
  const parcel = existingParcel ?? {
    id: next(world, 'bill', 5001),
    billCode: billCode(world, 'FH'),
    billTypeId: allOnlineOrders[0].billTypeId,
    soDate: new Date().toISOString(),
    platformId: 0,
    transCode: String(transCode),
    reveals: true,
    receiver: { name: order.to, mobile: '13800138000', address: order.to },
    shopId: 0,
    deliveryStockId: 0,
    distributionModeid: 2,
    dispatchStatus: 2,
    isReviewed: false,
    isShipped: false,
    isCancelled: false,
    waybillCode: '',
    logisticsId: '' as const,
    deliverer: null,
    pickupCode: '',
    certificates: [],
    printCount: 0,
    isHouses: true,
    lines: order.goods.map(({ skuId, qty }, index) => ({
      seq: index + 1,
      skuId,
      qty,
      checkQty: 0,
      codes: [],
      batches: [],
      payPrice: catalogue(world).sku(skuId).retailPrice,
      location: '',
    })),
  }
  Object.assign(parcel, { deliveryStockId: Number(deliveryStockId), isCancelled: false })
  if (!existingParcel) allOnlineOrders.push(parcel)
  return [{ id: parcel.id, ouId: world.group.ouId, billCode: parcel.billCode }]
}
