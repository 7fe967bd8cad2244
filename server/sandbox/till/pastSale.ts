import { deliveredTo } from '../engine/movedBy'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import type { Fields } from '../service'
import type { World } from '../world'
import { dayOf, hour, hourOf, startOf } from '../world/clock'
import type { Sku } from '../world/goods'
import type { Shop } from '../world/shops'
import { createOrder } from './createOrder'
import { charge } from './gateway'
import { tillGoods } from './goods'
import { newBillCode, type Order } from './orders'
import { deliverySale, normalSale } from './saleTypes'
import { counters, currencies, paymentMethods, shifts } from './tills'

const day = 24 * hour
/** Midnight in the shops, so many days ago. */
export const dayStart = (daysAgo: number) => startOf(dayOf(Date.now()) - daysAgo)

export interface Seller {
  id: number
  employeeName: string
}
export type Method = Pick<
  (typeof paymentMethods)[number],
  'id' | 'payTypeid' | 'paymentName' | 'currencyId' | 'currencyName'
>
export const methodOf = (name: string): Method => paymentMethods.find(({ paymentName }) => paymentName === name)!

export interface PastSale {
  shop: Shop
  at: number
  pieces: [Sku, number][]
  method: Method
  seller: Seller
  member?: Fields
  /** The part of the regular price that is paid. */
  discount?: number
  remark?: string
  /** The goods came from another shop and are sent by post. */
  isDelivery?: boolean
}

/** What a buyer hands over in notes, and the change in the shop's own money. */
function handedOver({ currencyId }: Method, due: number) {
  const { fixExrateValue } = currencies.find(({ id }) => id === currencyId)!
  const note = currencyId === currencies[0].id ? 50 : 10
  const payNum = Math.ceil(due / fixExrateValue / note) * note
  const changeBaseCurrency = money(payNum * fixExrateValue - due)
  return {
    payNum,
    payRate: fixExrateValue,
    changeBaseCurrency,
    changeSettlementCurrency: money(changeBaseCurrency / fixExrateValue),
  }
}

const wallets: Record<number, string> = { 2: '280000000000000001', 3: '130000000000000001' }

/** The payment method for buyers who aren't in the shop. */
const checkoutPage = 26

/** The payments of an amount. Wallet payments also exist at the gateway, so that they can be refunded; cash leaves out the smallest cents. */
function paidBy(world: World, method: Method, due: number, isByPage = false): Fields[] {
  const { id: paymentId, payTypeid: payTypeId, paymentName, currencyId, currencyName } = method
  const line = {
    seq: 1,
    payTypeId,
    paymentId,
    paymentName,
    currencyId,
    currencyName,
    amount: due,
    moneyShow: due,
    payNum: due,
    payRate: 1,
    currencyOperator: '*',
    out_trade_no: '',
  }
  if (payTypeId === 0) {
    const cents = money((Math.round(due * 100) % 10) / 100)
    const amount = money(due - cents)
    const cash = { ...line, amount, moneyShow: amount, ...handedOver(method, amount) }
    return cents
      ? [cash, { ...line, seq: 2, paymentId: '', paymentName: '抹零', amount: cents, moneyShow: cents, payNum: cents }]
      : [cash]
  }
  const trade = wallets[payTypeId] ? charge(world, wallets[payTypeId], Math.round(due * 100)) : ''
  const number = typeof trade === 'string' ? '' : trade.number
  return [
    {
      ...line,
      out_trade_no: number,
      outTradeNo: number,
      ...(isByPage && { payPlatformId: checkoutPage }),
      ...(payTypeId === 11 && { balanceNumber: 'LPK1001', storedValueRespondCode: '' }),
    },
  ]
}

/** Saves a sale like a till. The goods are delivered the same morning, so that today's stock doesn't change. */
export function sell(
  world: World,
  { shop, at, pieces, method, seller, member, discount = 1, remark = '', isDelivery }: PastSale,
): Order {
  const time = new Date(at)
  const shift = hourOf(at) < 15 ? shifts[0] : shifts[1]
  const counter = counters(world).find(({ shopID, isDefault }) => shopID === shop.id && isDefault === at < dayStart(0))!
  const detailList = pieces.map(([sku, qty], index) => ({
    ...tillGoods(sku),
    seq: index + 1,
    saleTypeID: normalSale,
    qty,
    payPrice: money(sku.retailPrice * discount),
    payamount: money(sku.retailPrice * discount * qty),
    employeeId: seller.id,
    employeeName: seller.employeeName,
  }))
  const payamount = total(detailList, 'payamount')
  stock(world).apply(
    pieces
      .filter(([sku]) => !sku.serviceProductEnabled)
      .map(([{ skuId }, qty]) => ({ stockId: shop.stockId, skuId, batchNo: '', qty, codes: [] })),
    deliveredTo(shop.stockId, at),
  )
  const sdPosOrderInputDto = {
    billCode: newBillCode(world, time),
    billDate: time.toISOString(),
    saleTypeId: isDelivery ? deliverySale : normalSale,
    ouID: world.group.ouId,
    shopID: shop.id,
    shopName: shop.shopName,
    stockID: shop.stockId,
    counterID: counter.id,
    employeeID: seller.id,
    employeeName: seller.employeeName,
    cashierID: seller.id,
    posShiftId: shift.id,
    classCode: shift.classCode,
    remark,
    smallTicketNo: '',
    ...(member && { memberName: member.memberName, memberMobile: member.mobile, mbCardCode: member.cardCode }),
    qty: total(detailList, 'qty'),
    totalAmount: payamount,
    payamount,
    actualPayamount: payamount,
    detailList,
    scPayList: paidBy(world, method, payamount, isDelivery),
    ...(isDelivery &&
      member && {
        consigneeList: [
          {
            consignee: member.memberName,
            consigneePhone: member.mobile,
            completeAddress: '浙江省杭州市西湖区文三路 18 号',
          },
        ],
      }),
  }
  return createOrder(world, { userName: seller.employeeName }, { sdPosOrderInputDto }, time)
}

/** Returns a piece of an order the next day, for cash. The piece is then returned to the central warehouse. */
export function returnPiece(world: World, order: Order) {
  const [line] = order.detailList
  const [payment] = order.scPayList
  const time = new Date(Date.parse(order.billDate) + day)
  const payamount = -line.payPrice
  createOrder(
    world,
    { userName: String(order.employeeName) },
    {
      sdPosOrderInputDto: {
        ...order,
        id: undefined,
        billCode: newBillCode(world, time),
        billDate: time.toISOString(),
        saleTypeId: 5,
        qty: -1,
        totalAmount: payamount,
        payamount,
        actualPayamount: payamount,
        remark: '尺码不合适',
        detailList: [{ ...line, qty: -1, payamount, saleTypeID: 5, sourceBillNo: order.billCode, sourceSeq: line.seq }],
        scPayList: [
          {
            ...payment,
            amount: payamount,
            moneyShow: payamount,
            payNum: payamount,
            changeBaseCurrency: 0,
            changeSettlementCurrency: 0,
            ofReturn: true,
            sourceSeq: payment.seq,
          },
        ],
      },
    },
    time,
  )
  stock(world).apply([{ stockId: Number(order.stockID), skuId: line.skuId, batchNo: '', qty: -1, codes: [] }], {
    by: { billCode: `TC${time.getTime()}`, kind: 'purchaseStockOut' },
    at: time.getTime(),
  })
}
