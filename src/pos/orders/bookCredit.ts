import { serviceUrl } from '@/api'
import { logCrmCall } from '@/members'
import { toast } from '@/platform'
import { useTillTexts } from '../counter/texts'
import { sumOf, ZezuRovoShoppingGold } from '../payment/shoppingCredit'
import { checkout } from '../sale/checkout'
import { paymentKinds } from '../sale/payment'
import { orderCalls } from './addresses'
import { lookAfterSale } from './lastSale'
import type { SalesOrder } from './salesOrder'
import { untilAnswered } from './untilAnswered'

/** How the booking of an order's credit has ended: the office reads it on the order. */
interface CreditNote {
  billCode: string
  remark: string
  isUnionPayFail?: boolean
}
const booking = new Set<string>()
const notes = untilAnswered<CreditNote>(
  'creditNotes:',
  orderCalls.UpdateRefundFailedOder,
  // A sale that a restart ends once more has its credit still before it.
  ({ billCode }) => !booking.has(billCode) && checkout.order?.sent.sdPosOrderInputDto.billCode !== billCode,
)
export const followCreditNotes = notes.follow

function note(outcome: CreditNote) {
  notes.change((all) => all.filter(({ billCode }) => billCode !== outcome.billCode))
  notes.add([outcome])
}

const creditOf = ({ sdPosOrderInputDto: { scPayList } }: SalesOrder) =>
  scPayList.filter(({ payTypeId }) => payTypeId === paymentKinds.shoppingCredit)

/** Notes that an order's credit is about to be booked. Of an app that is killed then nobody knows more. */
export function noteCredit(sent: SalesOrder) {
  if (!creditOf(sent).length) return
  const { billCode } = sent.sdPosOrderInputDto
  booking.add(billCode)
  note({ billCode, isUnionPayFail: true, remark: '购物金回退/扣减结果未知，请核对' })
}

/** Books the credit that an order has taken, or gives back. Nobody waits: what didn't go right stands beside the sale. */
export async function settleShoppingGold(sent: SalesOrder, id: number) {
  const credit = creditOf(sent)
  if (!credit.length) return
  const { sdPosOrderInputDto: order } = sent
  const { billCode } = order
  const customer = String(order.mbBrandCode ?? '')
  const value = -sumOf(credit)
  const remarks = [order.shopName, billCode, order.remark].map((text) => String(text ?? '')).join('-')
  const address = serviceUrl('retailPort', 'ZezuRovo/ZezuRovoShoppingGold')
  const log = (isSuccess: boolean, response: unknown) =>
    logCrmCall(address, isSuccess, { customer_id: customer, remarks, value }, response)
  log(true, {})
  try {
    log(true, await ZezuRovoShoppingGold(customer, value, remarks))
    note({ billCode, remark: '购物金扣款/退款操作成功' })
  } catch (error) {
    const { message } = error as Error
    log(false, message)
    note({ billCode, isUnionPayFail: true, remark: `购物金回退/扣减操作失败,失败原因：${message}` })
    const t = useTillTexts()
    toast(t('creditNotBooked', '购物金回退/扣减异常'))
    lookAfterSale(
      id,
      value > 0
        ? t('creditNotReturned', '购物金 {0} 没有退回，已记入订单，请联系总部处理', value.toFixed(2))
        : t('creditNotTaken', '购物金 {0} 没有扣减，已记入订单，请联系总部处理', (-value).toFixed(2)),
    )
  } finally {
    booking.delete(billCode)
    notes.sendAll()
  }
}
