import { call, ServerError, serviceUrl, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { hasShoppingCredit, logCrmCall } from '@/members'
import { toast } from '@/platform'
import { sale } from '../sale/state'
import { member } from '../members/member'
import { orderCalls } from '../order/addresses'
import { lookAfterSale } from '../order/lastSale'
import type { SalesOrder } from '../order/salesOrder'
import { untilHeard } from '../order/untilHeard'
import { useTillTexts } from '../counter/texts'
import { checkout } from './checkout'
import { paymentKinds } from './payment'

interface Reply {
  errorCode: number
  errorMsg?: string
  inputOrOutDto?: { credit_balance?: number | string } | null
}

/** Sends a question to the platform that keeps the credit. What it refuses is thrown in its own words. */
async function ask(method: string, body: object) {
  const reply = await call.post<Reply>('retailPort', `ZezuRovo/${method}`, body, { quiet: true, timeout: 20_000 })
  if (reply.errorCode !== 0)
    throw new ServerError(reply.errorMsg ?? '', {
      type: reply.errorCode,
      message: reply.errorMsg,
      details: reply.errorMsg,
    })
  return reply
}

export async function GetZezuRovoBlance(customerId: string) {
  const { inputOrOutDto } = await ask(`GetZezuRovoBlance?customerId=${encodeURIComponent(customerId)}`, { customerId })
  return Number(inputOrOutDto?.credit_balance) || 0
}
const ZezuRovoShoppingGold = (customer_id: string, value: number, remarks: string) =>
  ask('ZezuRovoShoppingGold', { customer_id, remarks, value })

/** Sales that credit can pay. */
const withCredit = [4, 52, 20, 21, 6]

/** The customer's number at the platform that keeps his credit. Why he has none is thrown in words. */
export function creditCustomer(t: Translate): string {
  const customer = member()
  if (!withCredit.includes(sale.currentSalesType))
    throw new ServerError(t('ZezurovoPrompt6', '当前销售类型不能使用购物金'))
  if (!customer?.cardCode) throw new ServerError(t('NoSignInMember', '没有登录会员'))
  if (!hasShoppingCredit(customer.thirdMemberDetail))
    throw new ServerError(t('ZezurovoPrompt1', '无Zezurovo会员信息,不能使用ZezuRovo购物金收款'))
  return customer.thirdMemberDetail!.cardCode
}

const sumOf = (payments: { amount?: unknown }[]) =>
  payments.reduce((sum, { amount }) => add(sum, Number(amount) || 0), 0)

/** Nobody holds credit for a sale: before the order it must still be there. */
export async function creditFault(t: Translate) {
  const credit = checkout.payments.filter(
    ({ payTypeid, ofReturn }) => payTypeid === paymentKinds.shoppingCredit && !ofReturn,
  )
  if (!credit.length) return undefined
  return (await GetZezuRovoBlance(creditCustomer(t))) < sumOf(credit)
    ? t('ZezurovoPrompt2', 'ZezuRovo购物金余额不足')
    : undefined
}

/** How the booking of an order's credit has ended: the office reads it on the order. */
interface CreditNote {
  billCode: string
  remark: string
  isUnionPayFail?: boolean
}
const booking = new Set<string>()
const notes = untilHeard<CreditNote>(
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
    notes.sayAll()
  }
}
