import { ReportedError, type Translate } from '@/api'
import { mayBeDone } from '@/changes'
import { moneyText } from '@/common'
import { add, subtract } from '@/common/posArithmetic'
import { RollFanCoupons } from '@/members'
import { wallets, type Refund } from './wallets'
import { forgetWriteOffs } from '../orders/writeOff'
import { foreignCurrency } from '../payment/money'
import { checkout } from '../sale/checkout'
import { isWalletKind, paymentKinds } from '../sale/payment'
import { onDisk } from '../sale/onDisk'
import { keepSale } from '../sale/keepSale'
import { tellOffice } from '../orders/bookCredit'
import type { OrderUnderWay } from '../sale/orderUnderWay'
import { soldOrder } from '../returns/beginReturn'
import type { OrderPayment } from '../orders/salesOrder'
import { isBenefit, wasWrittenOff } from '../returns/sourcePayments'

/** What a wallet has paid for the sold order, whatever of it comes back. */
const paidAtFirst = (outTradeNo: unknown) =>
  Math.max(
    0,
    ...(soldOrder()?.payList ?? []).map((line) => (line.outTradeNo === outTradeNo ? Number(line.orgAmount) || 0 : 0)),
  )

/** Whether two payments of a return are parts of the same one. Those that were entered by hand have no number. */
const isOfSame = (line: OrderPayment) => (other: OrderPayment) =>
  (['outTradeNo', 'paymentId', 'sourceSeq'] as const).every((name) => (other[name] ?? '') === (line[name] ?? ''))

/** The wallets' refunds for an order that was made: the payments that it takes back, less what still pays for goods. */
function refundsOf(billCode: string, payments: OrderPayment[]): Refund[] {
  return payments
    .filter(({ payTypeId, amount }) => amount < 0 && isWalletKind(payTypeId))
    .map((line) => {
      const keptAmount = payments
        .filter((other) => other.amount > 0 && isOfSame(line)(other))
        .reduce((sum, { amount }) => sum + amount, 0)
      const amount = subtract(-line.amount, keptAmount)
      const orderAmount = Math.max(amount, paidAtFirst(line.outTradeNo))
      return { ...line, refundNo: `${billCode}-${line.seq}`, amount, orderAmount } as Refund
    })
    .filter(({ amount }) => amount > 0)
}

/**
 * Gives back fans' coupons that no longer pay for anything. Members' coupons and points are given back by the order
 * itself.
 */
async function giveCouponsBack(underWay: OrderUnderWay, t: Translate) {
  const lines = underWay.sent.sdPosOrderInputDto.scPayList.filter(({ payTypeId }) =>
    paymentKinds.coupons.includes(payTypeId),
  )
  // One that still pays for a part is used up: the rest of it is lost.
  const pays = (code: unknown) => lines.some(({ balanceNumber, amount }) => balanceNumber === code && amount > 0)
  const freeCoupons = lines.filter(({ balanceNumber }) => !pays(balanceNumber))
  const codesOf = (some: typeof lines) => [...new Set(some.map(({ balanceNumber }) => String(balanceNumber)))]
  forgetWriteOffs(codesOf(freeCoupons))
  const codes = codesOf(freeCoupons.filter(({ payTypeId }) => payTypeId === paymentKinds.fanCoupon))
  if (underWay.couponsAreBack || !codes.length) return ''
  try {
    await RollFanCoupons(codes, soldOrder()?.billCode ?? 0)
    underWay.couponsAreBack = true
    keepSale()
    return ''
  } catch {
    return t('couponsNotBack', '优惠券 {0} 没有退回，请在会员系统中处理;', codes.join('、'))
  }
}

/**
 * A message about money that only the cashier can refund, by card or in cash. Empty if everything was paid in the
 * shop's own cash and is refunded in it, because the total says enough.
 */
export function refundsByHand({ scPayList }: OrderUnderWay['sent']['sdPosOrderInputDto'], t: Translate) {
  const money = scPayList.filter((line) => !isBenefit(line) && !wasWrittenOff(line))
  if (money.every((line) => line.payTypeId === paymentKinds.cash && !line.insteadOf && !foreignCurrency(line)))
    return ''
  const byHand = money.filter(({ payTypeId }) => paymentKinds.typed.includes(payTypeId))
  return [...new Set(byHand.map(({ paymentId }) => paymentId))]
    .map((way) => {
      const lines = byHand.filter(({ paymentId }) => paymentId === way)
      const [{ paymentName }] = lines
      const foreign = foreignCurrency(lines[0])
      const sum = lines.reduce((all, { amount, payNum }) => subtract(all, foreign ? payNum : amount), 0)
      if (sum <= 0) return ''
      return foreign
        ? t('returnForeignMoney', '请用{1}退 {0}。', moneyText(sum, foreign.symbol), paymentName)
        : t('returnCash', '请用{1}退 {0} 元。', sum.toFixed(2), paymentName)
    })
    .filter(Boolean)
    .join(' ')
}

/** Leaves refunds to the cashier if their payments were entered by hand, because no gateway knows these payments. */
function leaveToCashier(refunds: Refund[], billCode: string, t: Translate) {
  if (!refunds.length) return ''
  const message = refunds
    .map(({ paymentName, amount }) =>
      t('refundByHand', '{0} {1} 没有付款单号，请退给顾客', paymentName, amount.toFixed(2)),
    )
    .join('；')
  const remark = message + t('shopGivesBack', '（由店铺退给顾客，总部不用再退）')
  tellOffice({ billCode, outTradeNo: '', isUnionPayFail: true, remark })
  return message
}

async function refundWallet(refund: Refund, billCode: string, t: Translate) {
  if (refund.isDone) return ''
  const { outTradeNo } = refund
  const wasSent = refund.isSent
  refund.isSent = true
  keepSale()
  await onDisk()
  try {
    if (wasSent) throw new ReportedError('', 'unknown', 0)
    const { reqsn = '', chnltrxid = '' } = await wallets[refund.payTypeId].refund(refund, soldOrder()?.billCode ?? '')
    // The till may be closed while the cashier is asked about the invoice.
    refund.isDone = true
    keepSale()
    tellOffice({ billCode, outTradeNo, outRefundNo: reqsn || refund.refundNo, refundNo: chnltrxid })
    return ''
  } catch (error) {
    tellOffice({ billCode, outTradeNo, isUnionPayFail: true })
    const why = mayBeDone(error) ? t('noAnswer', '没有收到结果') : (error as Error).message
    return t('RefundFailed', '退款失败：商户订单号{0}{1}。请在退货退款补偿功能中人工处理该退款信息;', outTradeNo, why)
  }
}

/** Failed refunds are left to the office. If the cashier paid them too, they would be paid twice. */
async function refundWallets(refunds: Refund[], billCode: string, t: Translate) {
  const said = (await Promise.all(refunds.map((refund) => refundWallet(refund, billCode, t)))).filter(Boolean)
  return said.length ? [...said, t('officeGivesBack', '总部会退回原付款账户，不要另付现金。')].join(' ') : ''
}

/**
 * Refunds the wallets' payments in parallel, once the order is made. One that fails, or has no answer, is noted on the
 * order for the office and not repeated, not even after a restart. Returns what the cashier must know.
 */
export async function giveMoneyBack(t: Translate): Promise<string> {
  const underWay = checkout.order!
  const { billCode, scPayList } = underWay.sent.sdPosOrderInputDto
  const isSent = underWay.wasForgotten
  underWay.refunds ??= refundsOf(billCode, scPayList).map((refund) => ({ ...refund, isSent }))
  const isKnown = ({ outTradeNo }: Refund) => !!outTradeNo
  return (
    await Promise.all([
      refundWallets(underWay.refunds.filter(isKnown), billCode, t),
      leaveToCashier(
        underWay.refunds.filter((refund) => !isKnown(refund)),
        billCode,
        t,
      ),
      giveCouponsBack(underWay, t),
    ])
  )
    .filter(Boolean)
    .join(' ')
}

/** The money that a return gives the customer, and the part of it that no wallet has confirmed. */
export function refundOf({ sent, refunds = [] }: OrderUnderWay, withCredit = true) {
  const money = sent.sdPosOrderInputDto.scPayList.filter(
    (line) =>
      !isBenefit(line) && !wasWrittenOff(line) && (withCredit || line.payTypeId !== paymentKinds.shoppingCredit),
  )
  return {
    amount: -money.reduce((sum, { amount }) => add(sum, amount), 0),
    open: refunds.reduce((sum, { isDone, amount }) => (isDone ? sum : add(sum, amount)), 0),
  }
}
