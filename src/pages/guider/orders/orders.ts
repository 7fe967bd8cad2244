import { call, type Text } from '@/api'
import { guide, mall } from '@/guider/guide'
import type { ChosenRange } from '@/guider/results'
import type { Found } from '@/lists'
import { stored } from '@/platform'
import type { MallOrder, Refund, Trace } from './assumed'

/** A bill of a till. */
export interface Bill {
  billNo: string
  /** 4: a completed sale; 5: a return of goods. */
  billStatus: number
  expendId: number
  orderDetail: { skuName: string; retailPrice: number; skcCode: string; specNames: string; qty: number }[]
  memberName?: string
  mobile?: string
  cardCode?: string
  goodsQty: number | string
  actualPaymount: number | string
  isNeedSensitivity?: boolean
}
export type Row = MallOrder | Refund | Bill

export const menuTabs: { type: number; text: Text }[] = [
  { type: 0, text: ['all', '全部'] },
  { type: 1, text: ['ToBePaid1', '待付款'] },
  { type: 5, text: ['476SPYT03', '待付尾款'] },
  { type: 3, text: ['NewSerI8Para115', '待发货'] },
  { type: 2, text: ['shipped', '已发货'] },
  { type: 4, text: ['Completed', '已完成'] },
  { type: 6, text: ['refund', '退款'] },
  { type: 7, text: ['returnGoods', '退货'] },
]
export const menuTabs2: Text[] = [
  ['all', '全部'],
  ['DealDone', '交易完成'],
  ['ReturnExchange', '退换货'],
]
export const xnArray: Text[] = [
  ['all', '全部'],
  ['PhysicalOrder', '实物订单'],
  ['VirtualOrder', '虚拟订单'],
]

export interface OrderQuestion {
  isOffline: boolean
  order_state: number
  off_state: number
  /** 0: all orders; 1: goods; 2: items that aren't sent as a parcel. */
  kind: number
  para: ChosenRange
}
/** The buyer whose orders are listed: a member, or with 0 the guide's own sales. */
export interface Buyer {
  memberId: number
  memberCard: string
}

interface Groups {
  order_group_list?: { order_list: MallOrder[] }[]
  refund_list?: Refund[]
  return_list?: Refund[]
  hasmore?: boolean
}

/** A page of the mall's orders, counted from 1. */
export async function mallRows(
  { order_state, kind, para }: OrderQuestion,
  { memberId, memberCard }: Buyer,
  page: number,
) {
  const { storeCode: store_id, userId } = guide.record
  const commonFields = {
    card_no: memberCard,
    store_id,
    sales_id: memberId ? '' : userId,
    crm_member_id: memberId,
    OrderSales_type: guide.orderKind,
    order_actual: kind,
  }
  const isBack = order_state >= 6
  const [op, fields] = isBack
    ? [
        order_state === 6 ? 'get_refund_list' : 'get_return_list',
        { shop_code: '', start_seller_time: para.timeBegin, end_seller_time: para.timeEnd, sales_flag: 0 },
      ]
    : [
        'get_sales_orders',
        {
          order_state,
          start_payment_time: para.timeBegin,
          end_payment_time: para.timeEnd,
          is_book: String(order_state !== 5),
        },
      ]
  const { order_group_list, refund_list, return_list, hasmore } = await mall<Groups>(
    op,
    { ...commonFields, ...fields },
    { page: String(page), ...(isBack && { more: { page: '10' } }) },
  )
  return {
    items: (isBack ? (refund_list ?? return_list) : order_group_list?.flatMap(({ order_list }) => order_list)) ?? [],
    hasMore: !!hasmore,
  }
}

const hidden = '***'
/** Some figures are hidden from some guides. */
export const masked = (bill: Bill): Bill =>
  bill.isNeedSensitivity ? { ...bill, goodsQty: hidden, actualPaymount: hidden } : bill
export const offlineBills = (
  { off_state: billStatus, para }: OrderQuestion,
  { memberId, memberCard: card_no }: Buyer,
  skipCount: number,
  signal: AbortSignal,
) =>
  call.post<Found<Bill>>(
    'wx',
    'GuiderV2OrderService/QueryOrderList',
    {
      card_no,
      memberId,
      billStartTime: para.timeBegin,
      billEndTime: para.timeEnd,
      billStatus,
      maxResultCount: 10,
      skipCount,
    },
    { signal },
  )

/** The total price of its goods, for an order without an amount. */
export const sumPrice = ({ extend_order_goods: goods }: MallOrder) =>
  Math.round((goods ?? []).reduce((sum, { goods_price }) => sum + Number(goods_price) * 100, 0)) / 100

/** "30积分+¥12.50": the refunded points and money. */
export function refundText(
  { refund_point: points, refund_amount: amount }: Pick<Refund, 'refund_point' | 'refund_amount'>,
  integral: string,
) {
  if (!Number(points)) return `¥${amount}`
  return `${points}${integral}${Number(amount) ? `+¥${amount}` : ''}`
}

export const orderUnknown: Text = ['orderUnknown', '没有找到订单']

/** The trace of the order that is being looked at, for the page that shows it. */
export const trace = stored<Trace>('lookLogistics', { in: 'session', until: 'signOut' })
export const hasTrace = (express?: Trace | null): express is Trace => !!express?.data?.length
