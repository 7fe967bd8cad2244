import { owns } from '../engine/ownership'
import { stockName, goodsOf, total } from '../engine/views'
import { refuse } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { demoOrders } from './onlineDemo'
import type { OnlineLine, OnlineOrder } from './onlineTypes'

export const fetched = 3

export const onlineOrders = (world: World) => world.keep('onlineOrders', () => demoOrders(world))

const states = {
  cancelled: [7, '已取消'],
  shipped: [6, '已发货'],
  reviewed: [3, '已复核'],
  waiting: [2, '待发货'],
} as const
function stateOf(order: OnlineOrder) {
  if (order.isCancelled) return states.cancelled
  if (order.isShipped) return states.shipped
  return order.isReviewed ? states.reviewed : states.waiting
}

/** 4 to 6 wait to be sent, 7 is sent. Rejected and cancelled orders are 3. */
export function businessStatusOf({ isCancelled, dispatchStatus, isShipped, isReviewed }: OnlineOrder) {
  if (isCancelled || dispatchStatus === 3) return 3
  return isShipped ? 7 : isReviewed ? 5 : 4
}

/** The sale of a delivery note has its own number, which some calls use instead of the note's. */
const beforeSale = 500_000
export const deliveryNoteId = (soId: unknown) => Number(soId) - beforeSale

/** An order that this user may work on, by its own number or id. */
export function findOrder(world: World, user: Account, key: unknown) {
  const order =
    onlineOrders(world).find(({ id, billCode }) => id === Number(key) || billCode === key) ?? refuse('发货单不存在')
  if (!delivers({ world, user }, order)) refuse('这张发货单不由您的店铺发货')
  return order
}

/** Whether an order leaves from one of the user's warehouses, or is for a house that the user serves. */
export const delivers = (request: { world: World; user: Account }, { deliveryStockId, isHouses }: OnlineOrder) =>
  owns(request, { stockId: deliveryStockId, isHouses })

/** An order that this user may work on, and that isn't finished. */
export function findOpenOrder(world: World, user: Account, key: unknown) {
  const order = findOrder(world, user, key)
  if (order.isCancelled) refuse('买家已取消订单，请把商品放回货架')
  if (order.isShipped) refuse('这张发货单已经发货')
  if (order.dispatchStatus === 3) refuse('这张发货单已被拒单')
  return order
}

const sealingPlatforms = [4, 27, 79, 80]

/** Platforms send the receiver encrypted, or with stars. */
function receiverOf({ platformId, transCode, receiver: { name, mobile, address } }: OnlineOrder) {
  if (!transCode) return { consignee: name, consigneeMobile: mobile, completeAddress: address }
  const seal = (text: string) => `~${Buffer.from(text).toString('base64').slice(0, 24)}~`
  const hide = sealingPlatforms.includes(platformId) ? seal : (text: string) => text[0] + '*'.repeat(text.length - 1)
  return {
    consignee: hide(name),
    completeAddress: hide(address),
    consigneeMobile: hide === seal && platformId !== 4 ? seal(mobile) : `${mobile.slice(0, 3)}****${mobile.slice(7)}`,
  }
}

const modes = ['', '快递配送', '门店配送', '到店自提']

/** The header as the list shows it. */
export function orderRow(world: World, order: OnlineOrder) {
  const [transStatus, transStatusName] = stateOf(order)
  const deliveryShop = world.shops.find((shop) => shop.stockId === order.deliveryStockId)
  return {
    id: order.id,
    soId: order.id + beforeSale,
    billCode: order.billCode,
    billTypeId: order.billTypeId,
    soDate: order.soDate,
    platformId: order.platformId,
    transCode: order.transCode,
    isDesen: !!order.transCode,
    ...receiverOf(order),
    adAreaLevel1: '浙江省',
    adAreaLevel2: '杭州市',
    adAreaLevel3: '拱墅区',
    adAreaLevel4: '',
    transStatus,
    transStatusName,
    dispatchStatus: order.dispatchStatus,
    dispatchStatuName: ['', '待接单', '已接单', '已拒单'][order.dispatchStatus],
    shopId: order.shopId,
    shopName: world.shops.find((shop) => shop.id === order.shopId)?.shopName ?? '线上商城',
    distributionModeid: order.distributionModeid,
    distributionModeName: modes[order.distributionModeid],
    ouId: world.group.ouId,
    ouName: world.group.ouName,
    deliveryOuId: world.group.ouId,
    deliveryOuName: world.group.ouName,
    deliveryShopId: deliveryShop?.id ?? 0,
    deliveryShopName: deliveryShop?.shopName ?? '',
    deliveryStockId: order.deliveryStockId,
    deliveryStockName: stockName(world, order.deliveryStockId),
    stockId: order.deliveryStockId,
    waybillCode: order.waybillCode,
    logisticsId: order.logisticsId,
    logisticsName: order.logisticsId === 801 ? '迅达物流' : order.logisticsId ? '同城快运' : '',
    deliverer: order.deliverer,
    delivererId: null,
    delivererCode: null,
    qty: total(order.lines, 'qty'),
  }
}

const lineOf = (world: World, line: OnlineLine) => {
  const { spec, ...sku } = goodsOf(world, line)
  const { codes: _codes, batches: _batches, ...lineFields } = line
  return {
    ...sku,
    ...lineFields,
    productSpec: spec,
    payamount: Math.round(line.payPrice * line.qty * 100) / 100,
    mainImage: `goods/${sku.productId}`,
  }
}

export const orderView = (world: World, order: OnlineOrder) => ({
  ...orderRow(world, order),
  soExtDto: {
    businessStatus: businessStatusOf(order),
    orderPreDeliveryTime: new Date(Date.parse(order.soDate) + 48 * 3_600_000).toISOString(),
  },
  dnOmniDtlBasicDto: order.lines.map((line) => lineOf(world, line)),
})
