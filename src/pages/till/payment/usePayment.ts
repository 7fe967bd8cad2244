import { computed, ref } from 'vue'
import { call, reasonOf, rowsFrom, showError, type PageAnswer } from '@/api'
import { orNothing } from '@/changes'
import { moneyText } from '@/common'
import { add } from '@/common/posArithmetic'
import { hasMemberSystem } from '@/members'
import { dialogs, hideToast, pageAddress, shownToast, toast, usePage, withLoading } from '@/platform'
import { openDialogs } from '@/platform/feedback/dialogs'
import { processInvoice } from '@/invoices'
import { toCashier, useTillTexts } from '@/pos/counter'
import { paidByOutsideCoupons } from '@/pos/coupons'
import { orderTags } from '@/pos/orders'
import {
  collectedMoney,
  currencies,
  isCash,
  methods,
  offerFreedBenefits,
  releaseBalances,
  returnCollectionAmount,
  returnOtherPayAmount,
} from '@/pos/payment'
import { awaitPrices } from '@/pos/promotions'
import { isReturn } from '@/pos/returns'
import { checkout, isLocked, order, noteOnOrder, paymentKinds, sale, salesWith, type PaymentMethod } from '@/pos/sale'
import {
  beginRefund,
  endSale,
  enteredMoney,
  isWallet,
  leavePayment,
  moneyFault,
  takeBackEntered,
  unansweredPaymentText,
} from '@/pos/settlement'

interface TagGroup {
  taggroupName?: string
  tagGroupName?: string
  tags: { id: number; tagName: string; isSelext?: boolean }[]
}

/** Takes the money of a sale, makes its order, and goes back for the next customer. */
export function usePayment() {
  const { stack, query, onLeave } = usePage()
  const t = useTillTexts()
  const currencyId = ref(currencies()[0]?.id)
  const currency = computed(() => currencies().find(({ id }) => id === currencyId.value) ?? currencies()[0])
  /** Wallets and cards pay in the shop's own money. */
  const isOwnCurrency = computed(() => currency.value === currencies()[0])
  /** Coupons only pay for sold goods. In a sale with returned goods they aren't marked as used, and could pay again. */
  const coupons =
    Number(order().payamount) > 0 && !salesWith.sourceOrder.includes(sale.currentSalesType)
      ? [paymentKinds.fanCoupon, paymentKinds.mallVoucher]
      : []
  /** Cards and accounts, where the chain has a member system. */
  const balances = () => (hasMemberSystem() ? [paymentKinds.giftCard, ...coupons, paymentKinds.storedValue] : [])
  const offered = computed(() =>
    methods()
      .filter(
        (method) =>
          method.currencyId === currency.value?.id &&
          (paymentKinds.typed.includes(method.payTypeid) ||
            (isOwnCurrency.value &&
              (isWallet(method) ||
                balances().includes(method.payTypeid) ||
                (method.payTypeid === paymentKinds.shoppingCredit && coupons.length)))) &&
          !isReturn(method),
      )
      .sort((one, other) => Number(isCash(other)) - Number(isCash(one)) || (one.seq ?? 0) - (other.seq ?? 0)),
  )
  const allTag = ref<TagGroup[]>([])

  let areTagsKnown = false
  async function loadTags() {
    const asked = { tagType: 1, searchKey: '', taggroupName: '', excludeTagCode: [] }
    const answer = call.post<PageAnswer<TagGroup>>('basicPort', 'TagLibraryManagement/GetAllTag', asked)
    const groups = await orNothing(answer, showError)
    // Head office may have made a group that has no tags yet.
    if (!areTagsKnown) allTag.value = rowsFrom(groups).filter(({ tags }) => tags?.length)
    areTagsKnown = true
  }
  void loadTags().catch(showError)
  /** An order may need tags, so they are requested once more. Without an answer the order has none. */
  async function knowTags() {
    if (areTagsKnown) return
    const wait = new Promise<void>((resolve) => setTimeout(resolve, 3000))
    await withLoading(t('LoadingText', '加载中，请稍候'), () => Promise.race([loadTags().catch(() => {}), wait]))
    if (!areTagsKnown) toast(t('tagsUnknown', '没有查到订单标签，这一单没有标签'))
  }

  /** Another currency removes the amounts typed in the earlier one, and nothing else: wallets and cards have paid. */
  async function returnCurrency(id: number) {
    if (id === currencyId.value) return
    const enteredAmount = enteredMoney()
    const mayForget =
      enteredAmount <= 0 ||
      (await dialogs.confirm({
        content: t('currencyForgets', '换币种后要重新录入已收的 {0}。', moneyText(enteredAmount)),
        confirmText: t('changeCurrency', '换币种'),
        cancelText: t('goOnPaying', '继续收款'),
      }))
    if (!mayForget) return
    takeBackEntered()
    currencyId.value = id
  }

  function take(method: PaymentMethod, amount: number) {
    const reservedPayments = checkout.payments.filter(
      (payment) => payment.paymentId === method.id && payment.storedValueRespondCode,
    )
    if (!amount && reservedPayments.length) {
      reservedPayments.forEach((payment) => releaseBalances(payment))
      return void offerFreedBenefits(t).catch(showError)
    }
    if (isCash(method)) returnCollectionAmount(method, currency.value, amount)
    else if (!returnOtherPayAmount(method, currency.value, amount))
      toast(t('CollectionToBePaid', '收款金额不能大于待付金额'))
  }

  const verifyOrderLabel = () => allTag.value.some((group) => !group.tags.some((tag) => tag.isSelext))

  // After a reload the till opens first, and comes back here with a sale that must be finished.
  if (!methods().length) void toCashier()

  const isBusy = ref(false)
  /** The sale has ended, and the next page is opening. This page's sale is empty by then, and must not be settled. */
  const isOver = ref(false)
  async function end(beginning: Parameters<typeof endSale>[0]) {
    if (isBusy.value) return
    isBusy.value = true
    const slowNetworkText = t('networkSlow', '网络没有回应，仍在等待')
    // While a question is open, the app waits for the user, and not for the network.
    const tell = () =>
      openDialogs.length ? void (slow = setTimeout(tell, 5000)) : toast(slowNetworkText, { duration: 15_000 })
    let slow = setTimeout(tell, 5000)
    const stopWaiting = () => {
      clearTimeout(slow)
      if (shownToast.now?.text === slowNetworkText) hideToast()
    }
    try {
      const saleResult = await endSale(beginning, processInvoice, t).finally(stopWaiting)
      if (!saleResult) return
      isOver.value = true
      const { isRefund, amount, open } = saleResult
      // A negative refund is a payment, because a returned coupon may have been worth more than the goods.
      const said = amount < 0 ? { type: 1, amount: -amount } : { type: 2, amount, open }
      const result = pageAddress('/pages/mobilePOS/paymentResults/paymentResults', said)
      // If the result page can't be loaded, the cashier's page shows what was refunded.
      if (!isRefund || !(await stack.redirect(result))) await toCashier()
    } catch (error) {
      // The money is in the drawer, so the cashier must not miss this message.
      if ((error as Error).name !== 'AbortError')
        await dialogs.alert({
          title: checkout.order ? t('orderStillUnknown', '还没有查到订单结果') : t('orderRefused', '订单没有生成'),
          content: [
            reasonOf(error),
            // The goods can only be changed once the wallet has given back what it took.
            !checkout.order &&
              isLocked() &&
              (checkout.trades.length
                ? unansweredPaymentText(t)
                : t('moneyStaysInSale', '钱还在这一单里。要改商品，请先点付款旁的“退款”。')),
          ]
            .filter(Boolean)
            .join('\n'),
        })
    } finally {
      isBusy.value = false
    }
  }

  /**
   * Waits for the new prices: goods cost something else once a coupon is removed. Without prices nobody can pay, and
   * the cashier is told why.
   */
  const pricesKnown = () =>
    withLoading(t('LoadingText', '加载中，请稍候'), awaitPrices).then(
      () => true,
      (error) => void showError(error),
    )

  async function settle() {
    if (!(await pricesKnown())) return
    await knowTags()
    const fault = moneyFault(t) ?? (verifyOrderLabel() ? t('Pleaseselectthelabel', '请选择订单标签') : undefined)
    if (fault) return toast(fault)
    noteOnOrder(orderTags(allTag.value.flatMap(({ tags }) => tags.filter((tag) => tag.isSelext))))
    return end('paid')
  }

  const look = () => end('unanswered')
  if (checkout.order) void look()
  if (query.has('paymentMethodUsed')) beginRefund()

  /** Money entered by hand is entered again when the goods have changed. What a wallet has paid stays until it has gone back. */
  onLeave(async () => {
    if (isOver.value) return true
    if (!isBusy.value && !checkout.order && isLocked()) {
      await dialogs.alert(
        checkout.trades.length
          ? unansweredPaymentText(t)
          : t('walletHasPaid', '顾客已扫码付款。请完成收款，或先把钱退给顾客。'),
      )
      return false
    }
    // Money that was entered as going back hasn't left the drawer yet.
    const hasCollectedMoney = checkout.payments.some(({ ofReturn, amount }) => !ofReturn && amount > 0)
    const byCoupons = paidByOutsideCoupons()
    if (isBusy.value || checkout.order || (!hasCollectedMoney && !byCoupons)) {
      if (!isBusy.value && !checkout.order) leavePayment()
      return !isBusy.value
    }
    const mayLeave = await dialogs.confirm({
      content: t('leavePayment', '返回后要重新录入已收的 {0}。', moneyText(add(collectedMoney(), byCoupons))),
      confirmText: t('backToGoods', '返回商品'),
      cancelText: t('goOnPaying', '继续收款'),
    })
    if (!mayLeave) return false
    leavePayment()
    await offerFreedBenefits(t).catch(showError)
    return true
  })
  return {
    currency,
    currencyId,
    offered,
    allTag,
    returnCurrency,
    take,
    pricesKnown,
    settle,
    look,
    sendAgain: () => end('missing'),
    /** Whether the order or the next page is on its way. Nothing can be changed meanwhile. */
    isEnding: computed(() => isBusy.value || isOver.value),
  }
}
