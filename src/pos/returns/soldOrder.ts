import { call, withLists } from '@/api'
import { serverTime } from '@/common'
import { subtract } from '@/common/posArithmetic'
import type { Coupon } from '@/members'
import { DigitalTypeParameters, ReturnParameterValue } from '../counter/parameters'
import { paymentKinds } from '../sale/payment'
import { saleTypes, till, type CartLine } from '../sale/sale'
import { withCartNames, withNumbers } from '../sale/lineDefaults'

/** A line of a sold order, with what can still be returned of it. */
export interface SoldLine {
  id: number
  seq: number
  billCode: string
  productId: number
  skuId: number
  productName: string
  productCode?: string
  skuName: string
  specValueName?: string
  barCode?: string
  productProperty?: string
  uniqueMgt?: boolean
  lotMgt?: boolean
  sdPosOrderUniqueDto?: CartLine['sdPosOrderUniqueDto']
  /** The codes of the returned pieces, if the customer keeps others. */
  backCodes?: string[]
  employeeId?: number
  employeeName?: string
  /** 2: a gift; 19: another size in exchange. */
  saleTypeID: number
  presentFromSeq: number
  /** For a line that was returned in this order: the order and the line that it was sold with. */
  sourceBillNo?: string
  sourceSeq?: unknown
  /** Pieces to return; at first all that still can be. */
  qty: number
  /** Pieces that were sold. */
  showQty: number
  /** Pieces that were returned. */
  rejQty: number
  allowRefund: boolean
  /** Lines that can only be returned together share it. */
  returnType?: string | number | null
  /** The returned quantity can't be changed. */
  isReturnEnabled?: boolean
  giftCouponCode?: string
  packageId?: number
  packageName?: string
  activiteId?: number
  activiteTypeId?: number
  activiteId1?: number
  activiteTypeId1?: number
  /** How many pieces of other goods could be bought cheaper. */
  swapProductQty?: number
  retailPrice: number
  payPrice: number
  payamount: number
  /** The part of the amount that was refunded. */
  refundPayamount: number
  performanceAmount?: number
  companyPrefAmount?: number
  batchNo?: string
  pictureUrl?: string
  isCheck: boolean
  /** The line that a gift came with, or itself. */
  giftAssociation: number
}

/** A payment of a sold order. `amount` can still be refunded. */
export interface SourcePayment {
  payTypeId: number
  paymentId: number | string
  paymentName: string
  payPlatformId?: number
  merchantNo?: string
  subMerchantNo?: string
  outTradeNo?: string
  payTermType?: string
  /** The amount as it was handed over, in its own currency. */
  payNum?: number
  payRate?: number
  currencyOperator?: string
  currencyId?: number
  currencyName?: string
  depositRespondCode?: string
  balanceNumber?: string
  seq: number
  /** What was paid at first. */
  orgAmount: number
  amount: number
  returnAmount: number
  dischargeIntegral?: number
  /** A card for one use. */
  isOneOff?: boolean
}

export interface SoldOrder {
  id: number
  billCode: string
  billDate: string
  shopID: number
  shopName?: string
  shopWorkPropertyid?: number
  customerSupplierId?: number
  smallTicketNo?: string
  remark?: string
  employeeName?: string
  memberName?: string
  mbCardCode?: string
  /** Typed at the till, where the invoice was written elsewhere. */
  invoiceCode?: string
  payamount: number
  allowRefund: boolean
  /** 1: nothing of it can be returned. */
  code?: number
  isNotSourceRefundOrder?: boolean
  /** The order can only be returned whole. */
  allReturn?: boolean
  /** Goods that the customer keeps of the order are sold again. */
  isOvercharge?: boolean
  /** The office has to look after its money: the credit that paid it may never have been taken. */
  isUnionPayFail?: boolean
  /** Written by hand, without a till. */
  isManual?: boolean
  extInfo?: Record<string, unknown>
  couponList?: Coupon[] | null
  /** The points that it was paid with. */
  dischargeIntegral?: number
  /** The order's coupon or card wanted regular prices. */
  regularSaleEnabled?: boolean
  /** The joint gift that it took part in. */
  mcJointGiftActId?: number
  /** Where its goods were sent, and what that cost. */
  consigneeList?: { posTage?: number }[] | null
  payList: SourcePayment[]
  detailList: SoldLine[]
}

/** A payment as the service returns it, by the names of `SourcePayment` or by those under which the till has sent it. */
type ToldPayment = SourcePayment & { out_trade_no?: string; storedValueRespondCode?: string }
const paymentOf = ({ out_trade_no, storedValueRespondCode, ...line }: ToldPayment): SourcePayment => ({
  ...line,
  outTradeNo: line.outTradeNo || out_trade_no,
  depositRespondCode: line.depositRespondCode || storedValueRespondCode,
  ...(line.payTypeId === paymentKinds.points && {
    dischargeIntegral: Number(line.dischargeIntegral) || Math.abs(Number(line.payNum)),
  }),
})

/** An order as the service returns it: the joint gift may have the name under which it was sent. */
type ToldOrder = SoldOrder & { activityId?: number }

/** An order with what has gone back of it until now. One that cost nothing has no payments. */
export async function askSoldOrder(billNo: string, options?: { quiet?: boolean }): Promise<SoldOrder> {
  const question = {
    saleTypeId: 0,
    ouId: till().ouId,
    billNo,
    saleDate: serverTime().toISOString(),
    type: 0,
    rejectDays: DigitalTypeParameters('SD0036'),
    groupBuyRejectDays: DigitalTypeParameters('SD0037'),
    returnApply: Number(ReturnParameterValue('SD0176')) || 0,
  }
  const answer = await call.post<ToldOrder>('retailPort', 'SdPosOrder/GetAppQueryOnDutyInfo', question, options)
  const order = withNumbers(withLists(answer, 'detailList', 'payList'))
  return {
    ...order,
    mcJointGiftActId: order.mcJointGiftActId || order.activityId,
    payList: order.payList.map(withNumbers).map(paymentOf),
    detailList: order.detailList.map(withCartNames),
  }
}

interface Place {
  shopId: number
  workProperty?: unknown
  customerSupplierId?: unknown
  /** SD0078 2: shops of one owner take each other's goods back like their own. */
  shopsShare: boolean
}

/** Only another size of the same goods may be given for what another owner's shop has sold. */
export function sameStyleOnly(order: SoldOrder, { shopId, workProperty, customerSupplierId, shopsShare }: Place) {
  if (order.shopID === shopId)
    return {
      isSameParagraph: false,
      disabledSameParagraph: order.detailList.some((line) => Number(line.packageId) > 0),
    }
  const [propertyHere, propertyThere] = [Number(workProperty), Number(order.shopWorkPropertyid)]
  const franchiseAndAgency = [1, 5]
  const isOneOwner =
    (propertyHere === 0 && propertyThere === 0) ||
    (franchiseAndAgency.includes(propertyHere) &&
      franchiseAndAgency.includes(propertyThere) &&
      customerSupplierId === order.customerSupplierId)
  const isSameStyleOnly = !(shopsShare && isOneOwner)
  return { isSameParagraph: isSameStyleOnly, disabledSameParagraph: isSameStyleOnly }
}

/** Prepares an order from the back end, to choose what is returned. */
export function readySoldOrder(order: SoldOrder): SoldOrder {
  const isFinal =
    Number(order.code) === 1 ||
    order.isNotSourceRefundOrder ||
    order.detailList.some((line) => line.saleTypeID === saleTypes.final)
  const bySeq = new Map(order.detailList.map((line) => [line.seq, line]))
  return {
    ...order,
    allowRefund: !isFinal && order.allowRefund && order.detailList.some((line) => line.allowRefund),
    detailList: order.detailList.map((line) => ({
      ...line,
      showQty: line.qty,
      qty: line.qty < 0 ? 0 : subtract(line.qty, line.rejQty ?? 0),
      rejQty: line.rejQty ?? 0,
      isCheck: false,
      giftAssociation: bySeq.has(line.presentFromSeq) ? line.presentFromSeq : line.seq,
    })),
  }
}
