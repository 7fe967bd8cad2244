import { Dice } from '../book/dice'
import { pictureOf } from '../world/goodsPictures'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { customersOf, knownTo, type Customer } from './customers'
import type { MallRequest } from './mallRequest'
import { momentOf } from '../world/clock'

interface Sold {
  order_id: string
  customer: Customer
  /** 10 to be paid, 20 to be sent, 30 on its way, 40 done, 50 a presale. */
  state: number
  orderedAt: number
  goods: { productId: number; productName: string; spec: string; price: number; qty: number }[]
  /** The order needs no parcel. */
  isVirtual: boolean
  refund?: { isReturn: boolean; reason: string; points: number; isDone: boolean }
}

const states = [20, 30, 40, 10, 40, 50, 40, 20]
const stateNames: Record<number, string> = { 10: '待付款', 20: '待发货', 30: '已发货', 40: '已完成', 50: '待付尾款' }
/** The app's tabs have their own numbers. */
const stateByTab: Record<string, number> = { 1: 10, 2: 30, 3: 20, 4: 40, 5: 50 }
const reasons = ['尺码不合适', '多拍了一件', '颜色和图片不一样', '七天无理由']
const day = 86_400_000
const local = (at: number) => new Date(at + 8 * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')
const amount = ({ goods }: Sold) => goods.reduce((sum, { price, qty }) => sum + Math.round(price * 100) * qty, 0) / 100

/** What a guide's customers have bought in the mall, the latest first. */
function ordersOf(world: World, guideId: number): Sold[] {
  const ordersByGuide = world.keep('mallOrders', () => new Map<number, Sold[]>())
  if (!ordersByGuide.has(guideId)) {
    const buyers = customersOf(world, guideId).filter(({ id }) => id)
    const products = [...new Map(catalogue(world).skus.map((sku) => [sku.productId, sku])).values()]
    ordersByGuide.set(
      guideId,
      buyers.length
        ? Array.from({ length: 26 }, (_, index): Sold => {
            const dice = new Dice(guideId, index, 41)
            const goods = Array.from({ length: 1 + dice.roll(2) }, () => products[dice.roll(products.length)]).map(
              ({ productId, productName, specName, retailPrice }) => ({
                productId,
                productName,
                spec: specName,
                price: retailPrice,
                qty: dice.roll(5) ? 1 : 2,
              }),
            )
            const state = states[index % states.length]
            return {
              order_id: String(guideId * 100 + index),
              customer: buyers[index % buyers.length],
              state,
              orderedAt: Date.now() - index * 1.4 * day - 3_600_000,
              goods,
              isVirtual: index % 9 === 4,
              ...(state === 40 &&
                index % 3 !== 0 && {
                  refund: {
                    isReturn: index % 4 === 0,
                    reason: reasons[(index / 2) % 4],
                    points: index % 8 === 2 ? 100 : 0,
                    isDone: index > 10,
                  },
                }),
            }
          })
        : [],
    )
  }
  return ordersByGuide.get(guideId)!
}

const isWithin = (at: number, from?: string, until?: string) =>
  (!from || at >= momentOf(from)) && (!until || at <= momentOf(until) + 999)
/**
 * The orders of the guide who makes the request, even if the form names another guide. If the form names a member, only
 * that member's orders.
 */
const ordersAsked = ({ world, guideId, form }: MallRequest, from: string, until: string) =>
  ordersOf(world, guideId).filter(
    ({ customer, orderedAt, isVirtual }) =>
      (!Number(form.crm_member_id) || customer.id === Number(form.crm_member_id)) &&
      isWithin(orderedAt, form[from], form[until]) &&
      (!Number(form.order_actual) || isVirtual === (form.order_actual === '2')),
  )

const trace = ({ state, orderedAt }: Sold) =>
  state >= 30 && state <= 40
    ? {
        state: state === 40 ? '已签收' : '运输中',
        information: '顺丰速运 SF1024005566',
        data: [
          ...(state === 40 ? [{ time: local(orderedAt + 2 * day), context: '已签收，签收人：本人' }] : []),
          { time: local(orderedAt + day), context: '到达杭州上城营业点' },
          { time: local(orderedAt + day / 3), context: '商家已发货' },
        ],
      }
    : null

function recordOf(order: Sold, origin: string) {
  const { order_id, customer, state, orderedAt, goods, isVirtual } = order
  const deposit = Math.round(amount(order) * 10) / 100
  return {
    order_id,
    order_sn: `SC${order_id}`,
    buyer_id: String(customer.customerId),
    buyer_name: customer.name,
    order_state: state,
    state_desc: stateNames[state],
    add_time: local(orderedAt),
    order_amount: amount(order).toFixed(2),
    reciver_info: isVirtual ? '' : `${customer.name} ${customer.mobile} 杭州市上城区`,
    express: isVirtual ? null : trace(order),
    extend_order_goods: goods.map(({ productId, productName, spec, price, qty }) => ({
      goods_name: productName,
      goods_spec: spec,
      goods_price: price.toFixed(2),
      goods_num: qty,
      goods_image_url: `${origin}/pictures/${pictureOf(productId)}`,
    })),
    ...(state === 50 && {
      deposit_paid: deposit.toFixed(2),
      balance_payment_unpaid: (Math.round((amount(order) - deposit) * 100) / 100).toFixed(2),
      can_affordable: '尾款立减 10 元',
      balance_state: Number(order_id) % 2 ? 1 : 2,
    }),
  }
}
const pageOf = <T>(rows: T[], page: number, size = 10) => ({
  rows: rows.slice((page - 1) * size, page * size),
  hasmore: rows.length > page * size,
})

function getSalesOrders(request: MallRequest) {
  const found = ordersAsked(request, 'start_payment_time', 'end_payment_time').filter(
    ({ state }) => !Number(request.form.order_state) || state === stateByTab[request.form.order_state],
  )
  const { rows, hasmore } = pageOf(found, request.page)
  return { order_group_list: rows.map((order) => ({ order_list: [recordOf(order, request.origin)] })), hasmore }
}

function refundOf(order: Sold) {
  const { reason, points, isDone, isReturn } = order.refund!
  return {
    refund_id: `9${order.order_id}`,
    refund_sn: `TK${order.order_id}`,
    reason_info: reason,
    buyer_message: '麻烦尽快处理',
    refund_amount: order.goods[0].price.toFixed(2),
    refund_point: points,
    goods_name: order.goods[0].productName,
    seller_state: isDone ? '同意' : '待审核',
    admin_state: isDone ? '已完成' : '待处理',
    seller_message: isDone ? '已退款' : '',
    add_time: local(order.orderedAt + day),
    express: isReturn && isDone ? trace(order) : null,
  }
}
const ordersWithRefund = (request: MallRequest, isReturn: boolean) =>
  ordersAsked(request, 'start_seller_time', 'end_seller_time').filter(
    ({ refund }) => refund && refund.isReturn === isReturn,
  )

/** One of the guide's orders, by its id or its number. */
function find({ world, guideId, form }: MallRequest, id: string, number: string, isReturn?: boolean) {
  const orderId = form.req_type === 'sn' ? form[number]?.slice(2) : form[id]?.slice(id === 'refund_id' ? 1 : 0)
  return ordersOf(world, guideId).find(
    (order) => order.order_id === orderId && (isReturn === undefined || order.refund?.isReturn === isReturn),
  )
}
const findRefund = (request: MallRequest, isReturn: boolean) => {
  const found = find(request, 'refund_id', 'refund_sn', isReturn)
  return found ? { [isReturn ? 'return_info' : 'refund']: refundOf(found) } : { error: '没有找到这笔退款' }
}

const presaleNames = ['年货节预售', '春装预售', '羽绒服预售']
/** Goods that a member has paid for and picks up in a shop; only the member's own guide sees them. */
function presales({ world, guideId, form }: MallRequest) {
  const customer = knownTo(world, guideId).find(({ cardCode }) => cardCode && cardCode === form.VipID)
  if (!customer) return { errcode: 1, errmsg: '查无此会员' }
  const data = presaleNames.slice(0, 1 + (customer.id % 3)).map((SaleTypeName, index) => ({
    BillNo: `YS${customer.id}${index + 1}`,
    ShopName: '人民路店',
    PayAmount: 199.99 + index * 100.005,
    BillDate: local(Date.now() - (index * 20 + 3) * day).slice(0, 10),
    SaleTypeName,
    CNStateName: index ? '已提货' : '待提货',
  }))
  return {
    errcode: 0,
    data: data.filter(
      ({ BillDate }) => (!form.BeginDate || BillDate >= form.BeginDate) && (!form.EndDate || BillDate <= form.EndDate),
    ),
  }
}

export const mallOrders: Record<string, (request: MallRequest) => object> = {
  get_sales_orders: getSalesOrders,
  get_refund_list(request) {
    const { rows, hasmore } = pageOf(ordersWithRefund(request, false), request.page)
    return { refund_list: rows.map(refundOf), hasmore }
  },
  get_return_list(request) {
    const { rows, hasmore } = pageOf(ordersWithRefund(request, true), request.page)
    return { return_list: rows.map(refundOf), hasmore }
  },
  order_info(request) {
    const order = find(request, 'order_id', 'order_sn')
    return order ? { order_info: recordOf(order, request.origin) } : { error: '没有找到这个订单' }
  },
  get_refund_info: (request) => findRefund(request, false),
  get_return_info: (request) => findRefund(request, true),
  get_crm_data: (request) => (request.form.service === 'VIPPresaleOrder' ? presales(request) : { error: '接口不存在' }),
  get_order_refund_count({ world, guideId }) {
    const orders = ordersOf(world, guideId)
    const countOpen = (isReturn: boolean) =>
      orders.filter(({ refund }) => refund && refund.isReturn === isReturn && !refund.isDone).length
    return {
      wait_delivery_order: orders.filter(({ state }) => state === 20).length,
      wait_refund: countOpen(false),
      wait_return: countOpen(true),
      wait_refund_return_finish: countOpen(false) + countOpen(true),
    }
  },
}

/** The counts on a guide's home page. Anybody may request them with the guide's code. */
export function orderCounts({ world, guideId }: MallRequest) {
  const orders = ordersOf(world, guideId)
  return { order_total: String(orders.length), refund_total: String(orders.filter(({ refund }) => refund).length) }
}
