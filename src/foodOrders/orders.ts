import { shallowReactive } from 'vue'
import { call } from '@/api'
import { GetUTCDateStr, serverTime } from '@/common'
import { till } from '@/pos/sale'
import { perUser } from '@/store'

/** An order that a guest has sent from a phone, as a list shows it. */
export interface FoodOrder {
  id: number
  billCode: string
  billDate?: string
  shopID: number
  ouID: number
  payamount: number
  qty?: number
  /** The state of the order, one of `orderStates`. */
  saleTypeId: OrderState
  /** The number by which the guest is called. */
  ticketNo?: string
  tableName?: string
  memberName?: string
  remark?: string
}

/** The fields with the orders of a state and their number, and the back end's name for that number. */
const orderStates = {
  /** Waits until somebody accepts the order. */
  402: { list: 'receivingOrdersList', total: 'receivingOrdersTotal', count: 'pendingOrdersCount' },
  /** Accepted, and being prepared. */
  403: { list: 'preparingMealsList', total: 'preparingMealsTotal', count: 'receivedOrdersCount' },
  404: { list: 'completedList', total: 'completedTotal', count: 'completedOrdersCount' },
  /** Refunded. */
  406: { list: 'refundedList', total: 'refundedTotal', count: 'refundOrdersCount' },
} as const
export type OrderState = keyof typeof orderStates
const allStates = Object.values(orderStates)

type Center = { [K in (typeof allStates)[number]['list']]: readonly FoodOrder[] } & {
  [K in (typeof allStates)[number]['total']]: number
}

/** A day's orders by state. Lists are replaced as a whole, never changed. */
const OrderCenterObj: Center = shallowReactive({
  receivingOrdersList: [],
  receivingOrdersTotal: 0,
  preparingMealsList: [],
  preparingMealsTotal: 0,
  completedList: [],
  completedTotal: 0,
  refundedList: [],
  refundedTotal: 0,
})
export const ordersIn = (state: OrderState) => OrderCenterObj[orderStates[state].list]
/**
 * Takes an order that has moved on off its list before the list is loaded again, so that a user who is about to tap the next
 * order sees where it will be. One that was searched for stays, or the list would say that it wasn't found.
 */
export function takeOffList({ id, saleTypeId }: FoodOrder) {
  if (shownOrders.value.billCode) return
  const { list } = orderStates[saleTypeId]
  OrderCenterObj[list] = OrderCenterObj[list].filter((order) => order.id !== id)
}
export const totalOf = (state: OrderState) => OrderCenterObj[orderStates[state].total]

export interface OrderQuestion {
  saleTypeId: OrderState
  billCode?: string
  /** The day; today without one. */
  salesTime?: string
}
type Answer = { items?: FoodOrder[] | null; totalCount: number } & {
  [K in (typeof allStates)[number]['count']]?: number
}

/** For so long (ms) after midnight the last orders of the day before are still today's: their guests wait. */
const pastMidnight = 3_600_000

/** The first and the last second of a day. */
export function dayOf(salesTime?: string) {
  const now = serverTime()
  const since = new Date(now.getTime() - pastMidnight)
  const isNewDay = !salesTime && since.toDateString() !== now.toDateString()
  return {
    billDateStartTime: isNewDay ? GetUTCDateStr(since) : GetUTCDateStr(salesTime || now, 'start'),
    billDateEndTime: GetUTCDateStr(salesTime || now, 'end'),
  }
}

type Patience = { quiet: boolean; timeout?: number }
/** A day's orders in one state; with a number only that order, whatever its state. */
export function askOrders(
  { saleTypeId, billCode = '', salesTime }: OrderQuestion,
  extraFields = {},
  patience: Patience = { quiet: true },
) {
  const { ouId, shopId, counterId } = till()
  const question = {
    maxResultCount: 1_000_000,
    skipCount: 0,
    routeName: 'POSCashRegister',
    ouId: [ouId],
    shopId: [shopId],
    counterIds: [counterId],
    saleTypeId,
    billCode,
    ...dayOf(salesTime),
    ...extraFields,
  }
  return call.post<Answer>('retailPort', 'SdPosOrder/QueryQrFoodOrderList', question, patience)
}

/** The orders that the ordering centre shows. New ones are added to the same day and search. */
export const shownOrders = perUser<OrderQuestion>(() => ({ saleTypeId: 402 }))

const aLongList = 200

/** Shows the answer, unless something else has been requested since. */
export async function QueryQrFoodOrderList(question: OrderQuestion, patience: Patience = { quiet: false }) {
  const request = (shownOrders.value = { ...question })
  const answer = await askOrders(question, { customerId: 0 }, patience)
  // Parsing and rendering a busy day are separate tasks, so that a tap needn't wait for both.
  if (answer.totalCount > aLongList) await new Promise((resolve) => setTimeout(resolve))
  if (request !== shownOrders.value) return answer
  for (const { total, count } of allStates) OrderCenterObj[total] = answer[count] ?? 0
  const items = answer.items ?? []
  // An order that was searched for is shown in the open tab and in that of its state.
  const foundState = question.billCode ? items[0]?.saleTypeId : undefined
  for (const state of [foundState, question.saleTypeId])
    if (state && state in orderStates) OrderCenterObj[orderStates[state].list] = items
  return answer
}

export const reloadOrders = () => QueryQrFoodOrderList(shownOrders.value, { quiet: true })
