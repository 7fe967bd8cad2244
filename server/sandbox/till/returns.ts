import { AMONTDECIMAL } from '../../../src/common/money'
import { giftsLeft, type Now, type Sold } from '../../../src/pos/cart/returnRules'
import { money, total } from '../engine/views'
import { members } from '../memberSystem/people'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { applications, applicationStatus } from './returnApplications'
import { refunded, tradeOf } from './gateway'
import { pictureOf } from '../world/goodsPictures'
import { orders, type Order } from './orders'
import { remoteReturns } from './remoteReturns'
import { groupSale, sizeExchange } from './saleTypes'
import { paymentMethods } from './tills'

/** Lines of later orders by which goods of this one were returned. */
const returnLinesOf = (world: Pick<World, 'keep'>, order: Order) =>
  orders(world).flatMap(({ detailList }) =>
    detailList.filter((line) => Number(line.qty) < 0 && line.sourceBillNo === order.billCode),
  )
const returnsOfLine = (lines: Fields[], seq: unknown) => lines.filter((line) => Number(line.sourceSeq) === Number(seq))

/** What is left of a payment after later returns and exchanges. */
function leftOf(world: Pick<World, 'keep'>, order: Order, payment: Fields, index: number) {
  const seq = Number(payment.seq ?? index + 1)
  const refunds = orders(world).flatMap((other) =>
    other.detailList.some((line) => line.sourceBillNo === order.billCode)
      ? other.scPayList.filter((line) => line.ofReturn && Number(line.amount) < 0 && Number(line.sourceSeq) === seq)
      : [],
  )
  return money(Number(payment.amount) + total(refunds, 'amount'))
}

/** Payments by points, coupons and vouchers. */
export const benefitPayTypes = [5, 6, 8, 9]

/** Whether an order is recent enough to be returned, or the office has agreed to it. */
function mayGoBack(
  world: World,
  { id, billDate, saleTypeId }: Order,
  { rejectDays, groupBuyRejectDays, returnApply }: Fields,
) {
  const limit = Number(Number(saleTypeId) === groupSale ? groupBuyRejectDays : rejectDays)
  if (!limit || Date.now() - Date.parse(billDate) <= limit * 86_400_000) return true
  const application = applications(world).get(id)
  return !!Number(returnApply) && !!application && applicationStatus(application) === 4
}

/** The nature and customer of the shop that an order counts for: the one that is to take it back, or the seller. */
function ownerOf(world: World, { billCode, shopID }: Order) {
  const takenBy = remoteReturns(world).find(({ sourceBillNo }) => sourceBillNo === billCode)?.shopId ?? shopID
  const { shopWorkPropertyid = 0, customerSupplierId = 0 } = world.shops.find(({ id }) => id === takenBy) ?? {}
  return { shopWorkPropertyid, customerSupplierId }
}

const toldOfCoupon = [
  ...['couponCode', 'couponId', 'mbBrandPlatformCode', 'crmCardCode', 'tmpCheckCode', 'couponSourceType'],
  ...['expdAmount', 'expdQty', 'isGift', 'giftQty', 'limitBuyingTimes', 'isEnableMinDiscount', 'minDiscount'],
  ...['regularSaleEnabled', 'performanceFactor', 'factorType'],
]
/** A member's coupon without its kind and value, which the till reads from the member's own record. */
const toldOf = (coupon: Fields): Fields =>
  Object.fromEntries(toldOfCoupon.flatMap((name) => (name in coupon ? [[name, coupon[name]]] : [])))
const isMembers = (world: World, { mbCardCode }: Order, { couponCode }: Fields) =>
  members(world).some(
    ({ cardCode, coupons }) => cardCode === mbCardCode && coupons.some((own) => own.couponCode === couponCode),
  )

/** An order as the till needs it for a return. */
export function soldOrder(world: World, order: Order, returnRules: Fields) {
  const returnLines = returnLinesOf(world, order)
  const isOvercharge = order.scPayList.some(
    (payment) => benefitPayTypes.includes(Number(payment.payTypeId)) || payment.isOneOff,
  )
  return {
    ...order,
    payamount: Number(order.payamount),
    shopName: world.shops.find(({ id }) => id === order.shopID)?.shopName ?? '',
    ...ownerOf(world, order),
    allowRefund: mayGoBack(world, order, returnRules),
    allReturn: false,
    isNotSourceRefundOrder: false,
    isOvercharge,
    isManual: false,
    extInfo: { roundDigitNum: 2, roundStyle: 0, ...order.extList },
    couponList: ((order.couponList ?? []) as Fields[]).map((coupon) =>
      isMembers(world, order, coupon) ? toldOf(coupon) : coupon,
    ),
    payInfo: {},
    sdGroupReqList: null,
    payList: order.scPayList.flatMap((payment, index) =>
      Number(payment.amount) <= 0
        ? []
        : [
            {
              ...payment,
              payPlatformId: payment.payPlatformId ?? 0,
              merchantNo: '',
              subMerchantNo: '',
              seq: payment.seq ?? index + 1,
              orgAmount: Number(payment.amount),
              amount: leftOf(world, order, payment, index),
              returnAmount: 0,
              paymentName:
                payment.paymentName ?? paymentMethods.find(({ id }) => id === payment.paymentId)?.paymentName ?? '',
            },
          ],
    ),
    detailList: order.detailList.map((sold, index) => {
      const { activiteId, activiteTypeId, activiteId1, activiteTypeId1, ...line } = sold
      const sku = catalogue(world).sku(line.skuId ?? line.skuID)
      const returns = returnsOfLine(returnLines, line.seq)
      return {
        ...line,
        id: order.id * 1000 + index,
        billCode: order.billCode,
        saleTypeID: line.saleTypeID,
        productName: sku.productName,
        skuName: sku.skuName,
        specValueName: sku.specName,
        barCode: sku.barcode,
        rejQty: -total(returns, 'qty'),
        refundPayamount: money(-total(returns, 'payamount')),
        allowRefund: Number(line.qty) > 0,
        activityId: Number(activiteId) || 0,
        activityTypeId: Number(activiteTypeId) || 0,
        activityId1: Number(activiteId1) || 0,
        activityTypeId1: Number(activiteTypeId1) || 0,
        returnType: null,
        isReturnEnabled: false,
        pictureUrl: pictureOf(sku.productId),
      }
    }),
  }
}

/** The amount due by the lines, rounded as the shop does. Returning the last piece of an order gives back all that is left of it. */
export function dueOf(world: World, { detailList, RoundStyle = 0, InterDigitNum = 2, extList, saleTypeId }: Fields) {
  const lines = detailList as Fields[]
  // A piece of another size takes over what was paid for the first one.
  if (Number(saleTypeId) === sizeExchange && !total(lines, 'qty')) return 0
  const amountOf = (some: Fields[], decimals = InterDigitNum, style = RoundStyle) =>
    Number(AMONTDECIMAL(total(some, 'payamount'), Number(decimals), Number(style)))
  const isSold = ({ qty }: Fields) => Number(qty) > 0
  const due = amountOf(lines)
  const returnLines = lines.filter((line) => !isSold(line) && line.sourceBillNo)
  const source = orders(world).find(({ billCode }) => billCode === returnLines[0]?.sourceBillNo)
  if (!source) return money(due)
  // The sold order was rounded by the rules of that time.
  const { interDigitMum, interStyle, roundDigitNum } = { ...extList, ...source.extList } as Fields
  if (Number(interDigitMum ?? InterDigitNum) >= Number(roundDigitNum ?? 2)) return money(due)
  const allReturns = [...returnLinesOf(world, source), ...returnLines]
  const isEmptied = source.detailList.every(
    (line) => !isSold(line) || -total(returnsOfLine(allReturns, line.seq), 'qty') >= Number(line.qty),
  )
  const refundedAmount = source.scPayList.reduce(
    (sum, payment, index) =>
      Number(payment.amount) > 0 ? sum + Number(payment.amount) - leftOf(world, source, payment, index) : sum,
    0,
  )
  const amountLeft = amountOf(source.detailList.filter(isSold), interDigitMum, interStyle) - refundedAmount
  const soldAmount = amountOf(lines.filter(isSold))
  return money(soldAmount - (isEmptied ? amountLeft : Math.min(soldAmount - due, amountLeft)))
}

/** Refuses to refund more than is left, because another till may have refunded a payment in the meantime. */
function mustBeLeft(world: World, newOrder: Fields) {
  const lines = newOrder.detailList as Fields[]
  const source = orders(world).find(({ billCode }) =>
    lines.some(({ qty, sourceBillNo }) => Number(qty) < 0 && sourceBillNo === billCode),
  )
  source?.scPayList.forEach((payment, index) => {
    const refunds = (newOrder.scPayList as Fields[]).filter(
      ({ ofReturn, amount, sourceSeq }) =>
        ofReturn && Number(amount) < 0 && Number(sourceSeq) === Number(payment.seq ?? index + 1),
    )
    if (Number(payment.amount) > 0 && leftOf(world, source, payment, index) + total(refunds, 'amount') < -0.001)
      refuse('原订单的付款可退金额不足，可能已在其他收银台退货')
  })
}

/** Refuses a return after which the customer keeps a gift without the goods that it came with. */
function mustHaveGifts(world: World, { detailList }: Fields, source: Order) {
  type GiftCoupon = Fields & { couponCode: string }
  const coupons = ((source.couponList ?? []) as GiftCoupon[]).filter(({ isGift }) => isGift)
  if (!coupons.length) return
  const returnLines = returnLinesOf(world, source)
  const soldLines = source.detailList.map((line) => ({
    ...(line as unknown as Sold),
    showQty: Number(line.qty),
    rejQty: -total(returnsOfLine(returnLines, line.seq), 'qty'),
  }))
  for (const coupon of coupons)
    if (giftsLeft(coupon, detailList as Now[], soldLines) < 0) refuse(`${String(coupon.couponName)} 的赠品已经送出`)
}

/** Refuses returns of goods that were not sold or have been returned, and refunds above the payment. */
export function mustFitSource(world: World, newOrder: Fields) {
  for (const line of newOrder.detailList as Fields[]) {
    if (!(Number(line.qty) < 0) || !line.sourceBillNo) continue
    const source =
      orders(world).find(({ billCode }) => billCode === line.sourceBillNo) ??
      refuse(`来源单 ${String(line.sourceBillNo)} 不存在`)
    const soldLine =
      source.detailList.find(({ seq }) => Number(seq) === Number(line.sourceSeq)) ?? refuse('来源单没有该商品')
    const returns = returnsOfLine(returnLinesOf(world, source), soldLine.seq)
    if (-Number(line.qty) > Number(soldLine.qty) + total(returns, 'qty'))
      refuse(`${String(line.productName ?? soldLine.productName)} 可退数量不足，可能已在其他收银台退货`)
    if (money(-Number(line.payamount)) > money(Number(soldLine.payamount) + total(returns, 'payamount')))
      refuse(`${String(line.productName ?? soldLine.productName)} 的退款金额大于销售金额`)
    mustHaveGifts(world, newOrder, source)
  }
  mustBeLeft(world, newOrder)
  const payments = (newOrder.scPayList as Fields[]).filter(({ ofReturn, outTradeNo }) => ofReturn && outTradeNo)
  for (const number of new Set(payments.map(({ outTradeNo }) => outTradeNo))) {
    const trade = tradeOf(world, number)
    const refundAmount = -total(
      payments.filter(({ outTradeNo }) => outTradeNo === number),
      'amount',
    )
    if (trade && refunded(trade) + Math.round(refundAmount * 100) > trade.amount) refuse('退款金额大于付款金额')
  }
}
