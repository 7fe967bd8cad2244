import { call, ServerError, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { hasShoppingCredit } from '@/members'
import { salesWith } from '../sale/sale'
import { sale } from '../sale/state'
import { member } from '../members/member'
import { checkout } from '../sale/checkout'
import { paymentKinds } from '../sale/payment'

interface Reply {
  errorCode: number
  errorMsg?: string
  inputOrOutDto?: { credit_balance?: number | string } | null
}

/** Sends a request to the platform that keeps the credit. A refusal is thrown in the platform's own words. */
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

/** The shopping credit that a customer has. */
export async function GetZezuRovoBlance(customerId: string) {
  const { inputOrOutDto } = await ask(`GetZezuRovoBlance?customerId=${encodeURIComponent(customerId)}`, { customerId })
  return Number(inputOrOutDto?.credit_balance) || 0
}

/** Books an amount of a customer's shopping credit. */
export const ZezuRovoShoppingGold = (customer_id: string, value: number, remarks: string) =>
  ask('ZezuRovoShoppingGold', { customer_id, remarks, value })

/** The customer's number at the platform that keeps shopping credit. Throws a message if there is none. */
export function creditCustomer(t: Translate): string {
  const customer = member()
  if (!salesWith.shoppingCredit.includes(sale.currentSalesType))
    throw new ServerError(t('ZezurovoPrompt6', '当前销售类型不能使用购物金'))
  if (!customer?.cardCode) throw new ServerError(t('NoSignInMember', '没有登录会员'))
  if (!hasShoppingCredit(customer.thirdMemberDetail))
    throw new ServerError(t('ZezurovoPrompt1', '无Zezurovo会员信息,不能使用ZezuRovo购物金收款'))
  return customer.thirdMemberDetail!.cardCode
}

export const sumOf = (payments: { amount?: unknown }[]) =>
  payments.reduce((sum, { amount }) => add(sum, Number(amount) || 0), 0)

/** Shopping credit can't be reserved, so its balance is checked again before the order. */
export async function creditFault(t: Translate) {
  const credit = checkout.payments.filter(
    ({ payTypeid, ofReturn }) => payTypeid === paymentKinds.shoppingCredit && !ofReturn,
  )
  if (!credit.length) return undefined
  return (await GetZezuRovoBlance(creditCustomer(t))) < sumOf(credit)
    ? t('ZezurovoPrompt2', 'ZezuRovo购物金余额不足')
    : undefined
}
