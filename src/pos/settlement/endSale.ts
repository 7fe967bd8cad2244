import type { Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { withLoading } from '@/platform'
import { openSunmiCashDrawer, printerTypes } from '@/print'
import { state } from '@/store'
import { mustBeSound } from './checks'
import { saleMoney } from './collect'
import { clearBesideCart } from '../counter/open'
import { leaveOpenPayments } from './latePayments'
import { fetchQuestCacheOrderCount, lowerHeldCount } from '../orders/holds'
import { writeOffBenefits } from '../orders/writeOff'
import { changeAmount, payableInCoins, toBePaidAmount } from '../payment/money'
import { checkout } from '../sale/checkout'
import { paymentKinds } from '../sale/payment'
import { creditRefusal, noteCredit, settleShoppingGold } from '../orders/bookCredit'
import { returnsGoods } from '../returns/beginReturn'
import { wasWrittenOff } from '../returns/sourcePayments'
import { giveMoneyBack, refundOf, refundsByHand } from './refunds'
import { onDisk } from '../sale/onDisk'
import { noteTaking } from '../sale/openDays'
import { clearSale } from '../members/clearSale'
import { keepSale } from '../sale/keepSale'
import { AddLogInfo } from './addLogInfo'
import { noteSold, printOwed, type LastSale } from '../orders/lastSale'
import type { OrderUnderWay } from '../sale/orderUnderWay'
import { confirmCheckout, lookForOrder, resumeForgottenOrder } from '../orders/submit'

/** How the end of a sale begins: it was just paid; its unanswered order is looked up; a missing order is sent again. */
type Beginning = 'paid' | 'unanswered' | 'missing'

/** Why a sale can't end yet: money is due, or has to be refunded. */
export function moneyFault(t: Translate): string | undefined {
  const due = toBePaidAmount()
  if (!due) return undefined
  return due < 0 ? t('stillToReturn', '还有 {0} 待退', -due) : t('stillToPay', '还有 {0} 待收', due)
}

/**
 * Ends a sale, from its payment to the next customer. Each step is noted before it is taken, so that a restart
 * continues where the till has stopped. `invoice` requests the order's invoice, or cancels it, and returns what the
 * cashier must know. Returns what the customer gets back, or nothing while it isn't known whether there is an order.
 */
export async function endSale(beginning: Beginning, invoice: (t: Translate) => Promise<string>, t: Translate) {
  await withLoading(t('makingOrder', '正在生成订单'), async () => {
    if (checkout.order?.stage === 'created') return
    if (beginning === 'unanswered') return lookForOrder()
    if (beginning === 'paid') {
      if (await resumeForgottenOrder()) return
      await mustBeSound(t)
    }
    await confirmCheckout()
  })
  const order = checkout.order
  if (order?.stage !== 'created') return undefined

  const whyNoCredit = await creditRefusal(order.sent, t)
  const refunds = returnsGoods() && (await withLoading(t('refundGoes', '正在退款'), () => giveMoneyBack(t)))
  const invoiced = await withLoading(t('invoiceGoes', '正在处理发票'), () => invoice(t))
  const isRefund = Number(order.sent.sdPosOrderInputDto.payamount) < 0
  const refund = refundOf(order, !whyNoCredit)
  const byHand = refundsByHand(order.sent.sdPosOrderInputDto, t)
  toNextCustomer([byHand, refunds, invoiced].filter(Boolean).join(' '), whyNoCredit, isRefund ? refund : undefined)
  return { isRefund, ...refund }
}

/**
 * Opens the drawer when cash is put in or taken out. The drawer is connected to the till's built-in printer. If
 * receipts are printed elsewhere, the drawer stays closed, because looking for it would delay other papers for seconds.
 */
function openDrawer({ scPayList }: OrderUnderWay['sent']['sdPosOrderInputDto']) {
  const cash = scPayList.filter((payment) => payment.payTypeId === paymentKinds.cash && !wasWrittenOff(payment))
  const isMoved = cash.reduce((sum, { amount }) => add(sum, amount), 0) !== 0
  if (isMoved && Number(state.getInfo?.printerType) === printerTypes.builtIn) void openSunmiCashDrawer()
}

/** Ends a sale whose order was made. Nothing that follows can undo it or delay the next one. */
function toNextCustomer(lookAfter: string, whyNoCredit?: string, refund?: LastSale['refund']) {
  const { sent: sentOrder, id } = checkout.order!
  const { billCode } = sentOrder.sdPosOrderInputDto
  noteTaking()
  const pointsWarning = writeOffBenefits(sentOrder)
  AddLogInfo(billCode)
  const finishedSale = {
    id,
    billCode,
    payamount: payableInCoins(),
    refund,
    change: changeAmount(),
    lookAfter: [lookAfter, pointsWarning].filter(Boolean).join(' '),
  }
  noteSold(finishedSale, sentOrder.sdPosOrderInputDto)
  leaveOpenPayments(saleMoney)
  lowerHeldCount()
  noteCredit(sentOrder, whyNoCredit)
  clearSale({ codeWasUsed: true })
  clearBesideCart()
  // Credit is an amount, and could be taken twice: as long as the sale is on the disk, a restart ends it once more.
  void onDisk().then(() => settleShoppingGold(sentOrder, whyNoCredit))
  // The receipt comes half a second later: the change can be taken out meanwhile.
  openDrawer(sentOrder.sdPosOrderInputDto)
  void printOwed()
  void fetchQuestCacheOrderCount().catch(() => {})
}

/** Notes whether the returned order's invoice was cancelled. */
export function noteRedInvoice(redInvoice: OrderUnderWay['redInvoice']) {
  checkout.order!.redInvoice = redInvoice
  keepSale()
}
