import { serverTime } from '@/common'
import { call } from '@/api'
import { multiply } from '@/common/posArithmetic'
import { kept } from '@/store'
import { sale } from '../sale/state'
import { groupTerms } from '../cart/groupTerms'
import { memberFields } from '../members/memberFields'
import { allPayments, changeAmount, collected, settledBy } from '../payment/money'
import { DigitalTypeParameters } from '../counter/parameters'
import { paymentKinds, type Payment } from '../sale/payment'
import { cart, isDelivery, order, salesman, saleTypes, till, type CartLine } from '../sale/sale'
import { uniqueCode } from '../cart/uniqueCodes'
import { splitCommodityBySku } from '../cart/totals'

type Fields = Record<string, unknown>

/** An order as the back end takes it. */
export interface SalesOrder {
  sdPosOrderInputDto: Fields & {
    billCode: string
    payamount: number | string
    detailList: CartLine[]
    scPayList: OrderPayment[]
  }
  combineList: Fields[]
}

const groupId = () => kept.USER_INFO.get()?.groupId ?? 0

/** The promotions that the sold lines carry. */
const ActivityData = (lines: CartLine[]) =>
  lines
    .filter((line) => line.activiteId > 0)
    .map((line) => ({
      groupId: groupId(),
      posOrderId: 0,
      seq: line.seq,
      activityTypeId: line.activiteTypeId || 0,
      activityId: line.activiteId || 0,
      matchRule: line.matchRule,
      activityTypeId1: line.activiteTypeId1 || 0,
      activityId1: line.activiteId1 || 0,
      matchRule1: line.matchRule1,
      activitySeq: 0,
    }))

interface Component {
  skuId: number
  retailPrice: number
  ratio: number
  qty: number
}

/** The components of single goods, by the goods' SKU, if they have any. */
export async function componentsOf(goods: CartLine[]): Promise<Record<number, Component[] | null | undefined>> {
  const skuIds = [...new Set(goods.map((line) => line.skuId))]
  if (sale.currentSalesType === saleTypes.wholeGoods || !skuIds.length) return {}
  return (
    (await call.post<Record<number, Component[]> | null>(
      'basicPort',
      'ProductCombineManagement/GetCombineItemsBySkuIds',
      skuIds,
    )) ?? {}
  )
}

/** What the sold goods are made of. Each component names its line by the number that this has in the order. */
async function combineRows(skuLines: CartLine[]) {
  const componentsBySku = await componentsOf(skuLines)
  return skuLines
    .flatMap((line) => (componentsBySku[line.skuId] ?? []).map((part) => ({ line, part })))
    .map(({ line, part }, index) => ({
      groupId: groupId(),
      posOrderId: 0,
      seq: index + 1,
      combineSkuId: line.skuId,
      productProperty: line.productProperty,
      skuId: part.skuId,
      retailPrice: part.retailPrice,
      costPrice: part.retailPrice,
      dtlSeq: line.seq,
      ratio: part.ratio,
      qty: multiply(line.qty, part.qty),
    }))
}

/**
 * A payment in the form that orders have. What a return needs is sent under both of its names, because it isn't known
 * which one a service keeps. A payment of a returned order is sent without `storedValueRespondCode`, because its
 * reservation would be used up a second time.
 */
export function asOrderPayment(payment: Payment, index: number) {
  const { payTypeid: payTypeId, storedValueRespondCode, ...rest } = payment
  const amount = settledBy(payment)
  const number = payment.out_trade_no || payment.outTradeNo || ''
  return {
    ...rest,
    payTypeId,
    seq: index + 1,
    amount,
    moneyShow: amount,
    out_trade_no: number,
    outTradeNo: number,
    ...(storedValueRespondCode && { storedValueRespondCode, depositRespondCode: storedValueRespondCode }),
    ...(payTypeId === paymentKinds.points && { dischargeIntegral: Math.abs(Number(payment.payNum)) }),
  }
}
export type OrderPayment = ReturnType<typeof asOrderPayment>

/** A line as its order has it. What comes back has a discount below 0, like its amount: the cart shows it without a sign. */
const asOrderGoods = ({ lineId: _id, setAside: _promotions, replacedActivity: _own, ...line }: CartLine) =>
  ({
    ...line,
    preferentialAmount: line.qty < 0 ? -line.preferentialAmount : line.preferentialAmount,
    sdPosOrderUniqueDto: line.sdPosOrderUniqueDto?.map<{ productUniqueCode: string }>((sold) =>
      uniqueCode(line.skuId, sold.productUniqueCode),
    ),
  }) as CartLine

/** The whole order of this sale. Its content is fixed from then on, as it may have to be sent again. */
export async function salesOrder(): Promise<SalesOrder> {
  const lines = cart()
  const { activityId, activityName } = order()
  const { ouId, shopId, shopName, stockId, counterId, cashierId, shiftId, shiftCode } = till()
  const seller = salesman()
  const member = memberFields()
  const skuLines = splitCommodityBySku(lines)
  const combineList = await combineRows(skuLines)
  return {
    sdPosOrderInputDto: {
      ...order(),
      // The joint gift, also under the names with which an order on hold returns it.
      mcJointGiftActId: activityId,
      mcJointGiftActName: activityName,
      ...member.header,
      ...(isDelivery() && { consigneeList: [sale.sdPosCacheorderConsignees] }),
      groupId: groupId(),
      ouID: ouId,
      shopID: shopId,
      shopName,
      stockID: stockId,
      counterID: counterId,
      employeeID: seller?.id ?? 0,
      employeeName: seller?.employeeName ?? '',
      cashier: cashierId,
      cashierID: cashierId,
      billDate: serverTime().toISOString(),
      actualPayamount: collected(),
      RoundStyle: DigitalTypeParameters('SD0026'),
      InterDigitNum: DigitalTypeParameters('SD0027'),
      detailList: skuLines.map(asOrderGoods),
      scPayList: allPayments().map(asOrderPayment),
      activityList: ActivityData(lines),
      extList: {
        roundStyle: DigitalTypeParameters('SD0025'),
        roundDigitNum: DigitalTypeParameters('SD0028'),
        interStyle: DigitalTypeParameters('SD0026'),
        interDigitMum: DigitalTypeParameters('SD0027'),
        deductIntegral: 0,
        tmpCheckCode: sale.respondCode,
        ...member.extList,
      },
      saleTypeId: sale.currentSalesType,
      classCode: shiftCode,
      posShiftId: shiftId,
      changeAmount: changeAmount(),
      ticketNo: sale.storemainPageGetfoodCode,
      // Goods that were agreed on with a group are sold under its application.
      ...(groupTerms() && { grouponReqId: groupTerms()!.id }),
    },
    combineList,
  }
}
