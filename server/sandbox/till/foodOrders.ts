import { billCode as newCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { classes } from './foodMenu'
import type { Order } from './orders'
import { leftOf, updateRest } from './soldOut'
import { counters } from './tills'
import { momentOf } from '../world/clock'

/** An order that a guest has made and paid by phone. */
export interface FoodOrder extends Order {
  /** 402 waits, 403 is being made, 404 is ready, 406 was refunded. */
  saleTypeId: 402 | 403 | 404 | 406
  memberMobile: string
  /** When its state changed last. */
  since: number
  /** Whether the till has been notified of the order. */
  isKnown?: boolean
}

export const foodOrders = (world: Pick<World, 'keep'>) => world.keep('foodOrders', () => [] as FoodOrder[])

/** What may be ordered, with the remaining pieces of limited goods. */
export const menu = (world: World) =>
  classes.map(({ className, productIds }) => ({
    className,
    goods: productIds
      .flatMap((id) => goods(world).skus.filter((sku) => sku.productId === id && !sku.uniqueMgt && !sku.lotMgt))
      .map(({ skuId, productName, specName, retailPrice }) => ({
        skuId,
        productName,
        specName,
        retailPrice,
        left: leftOf(world, skuId) ?? null,
      })),
  }))

interface Wish {
  counterId: number
  mobile: string
  tableName?: string
  remark?: string
  lines: { skuId: number; qty: number }[]
}

/** Saves a guest's order, if all of its goods are still available. */
export function orderFood(world: World, { counterId, mobile, tableName = '', remark = '', lines }: Wish) {
  const counter = counters(world).find(({ id }) => id === counterId) ?? refuse('没有这个收银台')
  const shop = world.shops.find(({ id }) => id === counter.shopID)!
  const orderedLines = lines.filter(({ qty }) => qty > 0)
  if (!/^1\d{10}$/.test(mobile)) refuse('请填写手机号')
  if (!orderedLines.length) refuse('请选择餐品')
  const detailList = orderedLines.map(({ skuId, qty }, index): Fields => {
    const sku = catalogue(world).sku(skuId)
    if (qty > (leftOf(world, skuId) ?? Infinity)) refuse(`${sku.productName}已售罄`)
    const { productId, productName, skuName, specName: specValueName, retailPrice } = sku
    return {
      seq: index + 1,
      skuId,
      productId,
      productName,
      skuName,
      specValueName,
      qty,
      rejQty: 0,
      retailPrice,
      payPrice: retailPrice,
      payamount: money(retailPrice * qty),
    }
  })
  const billCode = newCode(world, 'DC')
  stock(world).apply(
    orderedLines.map(({ skuId, qty }) => ({ stockId: shop.stockId, skuId, batchNo: '', qty: -qty, codes: [] })),
    { mayBeShort: true, by: { billCode, kind: 'till' } },
  )
  for (const line of detailList) updateRest(world, line)
  const id = next(world, 'foodOrder', 900_001)
  const [payamount, now] = [money(total(detailList, 'payamount')), new Date().toISOString()]
  const order: FoodOrder = {
    id,
    billCode,
    billDate: now,
    createdTime: now,
    shopID: counter.shopID,
    counterID: counterId,
    ouID: shop.memberOuId,
    saleTypeId: 402,
    since: Date.now(),
    ticketNo: String(id % 1000).padStart(3, '0'),
    tableName,
    remark,
    memberMobile: mobile,
    memberName: `${mobile.slice(0, 3)}****${mobile.slice(-4)}`,
    qty: total(detailList, 'qty'),
    payamount,
    actualPayamount: payamount,
    detailList,
    scPayList: [{ seq: 1, paymentName: '微信', payTypeid: 3, amount: payamount, payNum: payamount }],
    printCount: 0,
  }
  foodOrders(world).push(order)
  return order
}

/** Moves an order to the next state. A request that comes too late changes nothing. */
export function advanceFoodOrder(order: FoodOrder, state: number) {
  if (state !== { 402: 403, 403: 404, 404: 0, 406: 0 }[order.saleTypeId]) return false
  Object.assign(order, { saleTypeId: state, since: Date.now() })
  return true
}

export function findFoodOrders(world: World, input: Fields) {
  const [counterIds, from, until] = [
    input.counterIds as number[],
    momentOf(input.billDateStartTime),
    momentOf(input.billDateEndTime) + 1000,
  ]
  const ordersInPeriod = foodOrders(world).filter(
    ({ counterID, billDate }) =>
      counterIds.includes(Number(counterID)) && Date.parse(billDate) >= from && Date.parse(billDate) < until,
  )
  const matchingOrders = ordersInPeriod.filter(({ billCode, ticketNo, saleTypeId }) =>
    input.billCode ? billCode.includes(input.billCode) || ticketNo === input.billCode : saleTypeId === input.saleTypeId,
  )
  const count = (state: number) => ordersInPeriod.filter(({ saleTypeId }) => saleTypeId === state).length
  return {
    items: matchingOrders.map(({ detailList: _lines, scPayList: _payments, ...row }) => row),
    totalCount: matchingOrders.length,
    pendingOrdersCount: count(402),
    receivedOrdersCount: count(403),
    completedOrdersCount: count(404),
    refundOrdersCount: count(406),
  }
}

/** How many orders wait, and how many are new since the till's last request. */
export function takeFoodOrderCounts(world: World, counterId: number) {
  const counterOrders = foodOrders(world).filter((order) => order.counterID === counterId)
  const newOrders = counterOrders.filter(({ isKnown }) => !isKnown)
  for (const order of newOrders) order.isKnown = true
  return {
    assignedOrderCount: counterOrders.filter(({ saleTypeId }) => saleTypeId === 402).length,
    newOrderCount: newOrders.length,
  }
}

/** Whether orders have waited for too long. 0 minutes switch a check off. */
export function foodOrderDelays(world: World, counterId: number, { orderMinute, prepareMinute }: Fields) {
  const isLate = (state: number, minutes: number) =>
    minutes > 0 &&
    foodOrders(world).some(
      (order) =>
        order.counterID === counterId && order.saleTypeId === state && Date.now() - order.since > minutes * 60_000,
    )
  return {
    pendingOrder: false,
    posPendingOrder: isLate(402, Number(orderMinute)),
    preparingMeals: false,
    posPreparingMeals: isLate(403, Number(prepareMinute)),
  }
}

/** The messages that the chain's mini-program has sent to its guests. */
interface Message {
  mobile: string
  templateId: string
  data: Record<string, string>
  time: string
}
export const messages = (world: Pick<World, 'keep'>) => world.keep('guestMessages', () => [] as Message[])
