import { serviceUrl, type Translate } from '@/api'
import { logCrmCall } from '@/members'
import { dialogs, stored, toast } from '@/platform'
import { useTillTexts } from '../counter/texts'
import { createOutbox } from '../counter/outbox'
import { sumOf, ZezuRovoShoppingGold } from '../payment/shoppingCredit'
import { soldOrder } from '../returns/beginReturn'
import { checkout } from '../sale/checkout'
import { paymentKinds } from '../sale/payment'
import { orderCalls, type Outcome } from './addresses'
import { noteSaleProblem } from './lastSale'
import type { SalesOrder } from './salesOrder'

const unknownCredit = '购物金回退/扣减结果未知，请核对'
const booking = new Set<string>()
const notes = createOutbox<Outcome>(
  'creditNotes:',
  orderCalls.UpdateRefundFailedOder,
  // A sale that will be ended again after a restart hasn't booked its credit yet.
  ({ billCode, outTradeNo }) =>
    outTradeNo !== undefined ||
    (!booking.has(billCode) && checkout.order?.sent.sdPosOrderInputDto.billCode !== billCode),
)
export const sendOfficeNotes = notes.sendAll

/** Notes on an order how its credit, or a wallet's refund, has ended: the office hears of it, however long that takes. */
export function tellOffice(outcome: Outcome) {
  const { billCode, outTradeNo } = outcome
  notes.change((all) => all.filter((other) => other.billCode !== billCode || other.outTradeNo !== outTradeNo))
  notes.add(outcome)
}

const creditOf = ({ sdPosOrderInputDto: { scPayList } }: SalesOrder) =>
  scPayList.filter(({ payTypeId }) => payTypeId === paymentKinds.shoppingCredit)
/** Whether credit pays for goods of this order. In an exchange it is the credit that has paid for the sold order. */
const paysForGoods = (salesOrder: SalesOrder) => creditOf(salesOrder).some(({ amount }) => amount > 0)

/** Orders whose credit may never have been deducted: the cashier is asked before a return refunds it. */
const notTaken = stored<string[]>('creditNotTaken', { in: 'large', until: 'removed' })
const noteTaken = (billCode: string, isTaken: boolean) =>
  notTaken.set([...(notTaken.get() ?? []).filter((other) => other !== billCode), ...(isTaken ? [] : [billCode])])

/**
 * Notes that an order's credit is about to be booked: if the app is killed then, the result is unknown. With a
 * `refusal`, credit that an exchange keeps from its sold order may never have been taken either.
 */
export function noteCredit(salesOrder: SalesOrder, refusal?: string) {
  const credit = creditOf(salesOrder)
  if (!credit.length) return
  const { billCode } = salesOrder.sdPosOrderInputDto
  booking.add(billCode)
  if (sumOf(credit) > 0 || (refusal && paysForGoods(salesOrder))) noteTaken(billCode, false)
  tellOffice({ billCode, isUnionPayFail: true, remark: unknownCredit })
}

/**
 * Why this order's credit isn't booked, as a note for the office: it may have been booked before a restart, or the sold
 * order's credit may never have been deducted. Only a person knows whether the office has deducted it since, so the
 * cashier is asked before it is refunded. Undefined if the credit is to be booked.
 */
export async function creditRefusal(salesOrder: SalesOrder, t: Translate) {
  if (checkout.order?.wasForgotten && creditOf(salesOrder).length) return unknownCredit
  const sourceOrder = soldOrder()
  const value = -sumOf(creditOf(salesOrder))
  if (!sourceOrder || value < 0 || !(sourceOrder.isUnionPayFail || notTaken.get()?.includes(sourceOrder.billCode)))
    return undefined
  // No credit is paid back yet: the question is asked when the new goods are returned.
  if (!value)
    return paysForGoods(salesOrder) ? `原订单 ${sourceOrder.billCode} 的购物金可能没有扣减，请核对` : undefined
  const wasTaken = await dialogs.confirm({
    title: t('creditWasNotTaken', '原订单的购物金可能没有扣减'),
    content: t(
      'creditTakenSince',
      '请先向总部确认 {0} 的购物金已扣减，再退回 {1}。',
      sourceOrder.billCode,
      value.toFixed(2),
    ),
    confirmText: t('returnCredit', '已扣减，退回'),
    cancelText: t('keepCredit', '没有扣减'),
  })
  return wasTaken ? undefined : `原订单 ${sourceOrder.billCode} 的购物金没有扣减，本次退货没有退回购物金`
}

/**
 * Books the credit that an order has taken, or gives back, unless there is a `refusal`. This runs in the background, and
 * failures are shown beside the sale.
 */
export async function settleShoppingGold(salesOrder: SalesOrder, refusal?: string) {
  const credit = creditOf(salesOrder)
  if (!credit.length) return
  const { sdPosOrderInputDto: order } = salesOrder
  const { billCode } = order
  const end = (outcome: Omit<Outcome, 'billCode'>) => {
    booking.delete(billCode)
    tellOffice({ billCode, ...outcome })
  }
  const isOpen = refusal === unknownCredit || paysForGoods(salesOrder)
  if (refusal) return end({ remark: refusal, ...(isOpen && { isUnionPayFail: true }) })
  const customer = String(order.mbBrandCode ?? '')
  const value = -sumOf(credit)
  const remarks = [order.shopName, billCode, order.remark].map((text) => String(text ?? '')).join('-')
  const address = serviceUrl('retailPort', 'ZezuRovo/ZezuRovoShoppingGold')
  const log = (isSuccess: boolean, response: unknown) =>
    logCrmCall(address, isSuccess, { customer_id: customer, remarks, value }, response)
  log(true, {})
  try {
    log(true, await ZezuRovoShoppingGold(customer, value, remarks))
    noteTaken(billCode, true)
    end({ remark: '购物金扣款/退款操作成功' })
  } catch (error) {
    const { message } = error as Error
    log(false, message)
    end({ isUnionPayFail: true, remark: `购物金回退/扣减操作失败,失败原因：${message}` })
    const t = useTillTexts()
    toast(t('creditNotBooked', '购物金回退/扣减异常'))
    noteSaleProblem(
      billCode,
      value > 0
        ? t('creditNotReturned', '购物金 {0} 没有退回，已记入订单，请联系总部处理', value.toFixed(2))
        : t('creditNotTaken', '购物金 {0} 没有扣减，已记入订单，请联系总部处理', (-value).toFixed(2)),
    )
  }
}
