import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { dateText } from '@/common'
import { tellFailure } from '@/components'
import { dialogs, storage, takeNewVersion, usePage, withLoading } from '@/platform'
import { changeSalesman } from '@/pos/cart'
import {
  employeesOf,
  loadOldSwitches,
  tillIsElsewhere,
  tillIsOpen,
  tillOpeningFailed,
  useTillTexts,
} from '@/pos/counter'
import { clearSale } from '@/pos/members'
import { findAmongHeld, isSold, resumeForgottenOrder } from '@/pos/orders'
import { followPromotions } from '@/pos/promotions'
import { cart, followSale, keepSale, mustBeFinished, order, sale, setSalesman, till, type Employee } from '@/pos/sale'
import {
  asksWhoSells,
  basicData,
  goOnWithSale,
  hasShiftEnded,
  hasEndedElsewhere,
  isSaleForgotten,
  loadedBeside,
  restoreSale,
  saleOfOtherTill,
  signInTill,
  startBeside,
  usualSalesman,
} from '@/pos/shift'
import { unfinishedService } from '@/tillServices'
import { kept, state, today } from '@/store'
import { companions } from './companions'
import { lockTill } from './lockTill'

const paymentPage = '/pages/mobilePOS/paymentInterface/paymentInterface'

/** Opens the till with its salesperson, the sale that was left open, and the data that the till needs. */
export function useTill() {
  const page = usePage()
  const t = useTillTexts()
  const stage = ref<'opening' | 'open' | 'elsewhere'>('opening')
  /** The error that keeps the till from opening. */
  const failure = shallowRef<unknown>()
  const salespersons = ref<Employee[]>([])
  const choosesSalesman = ref(false)
  let changesCashier = false
  let stopFollowing = () => {}
  /** Counts the attempts to open the till. Each ends the one before, and leaving the page ends the last. */
  let latestAttemptNo = 0
  onScopeDispose(() => {
    latestAttemptNo++
    stopFollowing()
  })

  const isOurs = lockTill(() => (stage.value = 'elsewhere'))

  /**
   * Loads all that a sale needs, and returns whether this window sells. Once `isOver`, nothing may be started here,
   * because nothing would stop it.
   */
  async function load(isOver: () => boolean) {
    if (!(await isOurs)) return false
    stage.value = 'opening'
    // Another window may have finished the sale that this one knows.
    await storage.readAgain()
    if (isOver()) return false
    const login = kept.posLogin.get()
    // A sale that another window has begun at another counter may have money in it: the sign-in asks what becomes of it.
    if (!login || saleOfOtherTill(login)) {
      await page.stack.redirect('/pages/mobilePOS/login/login')
      return false
    }
    state.posLogin = login
    state.hasLogin = true
    const stops = [startBeside(loadedBeside)]
    stopFollowing = () => stops.forEach((stop) => stop())
    const employees = await basicData()
    if (isOver()) return false
    salespersons.value = employees
    // What was typed for a new member before any goods were scanned belongs to this customer, so the sale keeps its
    // name.
    if (!restoreSale(usualSalesman(employees))) clearSale({ keepsName: true })
    else if (mustBeFinished()) await resumeForgottenOrder()
    else if (await isSold().catch(() => false)) clearSale({ codeWasUsed: true })
    else if (isSaleForgotten()) {
      clearSale({ keepsName: true })
      setSalesman()
    } else void findAmongHeld().catch(showError)
    if (isOver()) return false
    stops.push(followSale(), followPromotions(showError), startBeside(companions(t)))
    return true
  }

  /**
   * Assigns the goods in the cart to the till's usual salesperson too, unless they were on hold or money was taken.
   * Without a usual one, somebody has to be chosen.
   */
  function sellAsUsual() {
    const usual = usualSalesman(salespersons.value)
    if (usual && !mustBeFinished() && !sale.sdPosCacheorder) changeSalesman(usual)
    else setSalesman(usual)
  }

  /** The customer whose goods lie here may have been served elsewhere: the next one mustn't pay for them. */
  async function askWhose() {
    const content = t(
      'stillThisCustomer',
      '{0} 的 {1} 件商品还没有结算，顾客还在吗？',
      dateText(sale.leftAt, 'H:i'),
      Math.abs(order().qty) || cart().length,
    )
    if (await dialogs.destroy(content, t('clearCart', '清空商品'), t('goOnSelling', '继续收银'))) clearSale()
    else goOnWithSale()
  }

  async function open() {
    const attemptNo = ++latestAttemptNo
    const isOver = () => attemptNo !== latestAttemptNo
    stage.value = 'opening'
    failure.value = undefined
    stopFollowing()
    try {
      if (!(await load(isOver))) return
    } catch (error) {
      if (isOver()) return
      stopFollowing()
      failure.value = error
      return tellFailure(error)
    }
    stage.value = 'open'
    if (!state.salesman) {
      sellAsUsual()
      if (!salespersons.value.length)
        await dialogs.alert(t('NoSalespersonsInCurrentStore', '当前店铺没有营业员，请前往erp职员设置'))
    }
    saleWaits = mustBeFinished()
    if (sale.leftAt && !saleWaits) await askWhose()
    if (finishWhatWaits()) return
    askWhoBegins()
    beginDay()
    if (page.isShown.value && !cart().length) await askForTheDay()
  }

  /** No salesperson is chosen yet, or the sale of a colleague has ended. */
  const lacksSalesman = () =>
    stage.value === 'open' && page.isShown.value && !state.salesman && salespersons.value.length > 0
  const stopAsking = watch(lacksSalesman, (lacks) => void (choosesSalesman.value ||= lacks))

  /** Whether the till was closed while a customer waits for the end of this sale. */
  let saleWaits = false
  /** Opens the unfinished work that customers wait for, one by one. A page above this one resumes its own first. */
  function finishWhatWaits() {
    if (stage.value !== 'open' || !page.isShown.value) return false
    const nextPage = saleWaits && mustBeFinished() ? paymentPage : unfinishedService()
    saleWaits = false
    if (nextPage) void page.stack.open(nextPage)
    return !!nextPage
  }

  /** Loads new colleagues, since a till may stay open for weeks. Without an answer, the earlier list stays. */
  const learnNewcomers = () =>
    employeesOf(8, till(), { quiet: true }).then(
      (found) => (salespersons.value = found),
      () => {},
    )

  watch(choosesSalesman, (asks) => asks && void learnNewcomers())

  /** The day on which this page was opened, or has last asked who sells. */
  let askedOn = today.value
  /**
   * Asks whether cashier and shift are still the same. After a handover the next shift is expected, so the large button
   * signs it in.
   */
  async function stillHolds() {
    const login = state.posLogin!
    const { employeeTypeName = '', shiftsName } = login
    const signIn = t('signInAgain', '重新登录')
    const isOver = async () =>
      hasShiftEnded(login) || (await withLoading(t('LoadingText', '加载中'), () => hasEndedElsewhere(login)))
    if (!till().shiftId || !(await isOver()))
      return dialogs.confirm({
        content: t('stillThisCashier', '收银员 {0}，班次 {1}，今天还是这样吗？', employeeTypeName, shiftsName || '—'),
        confirmText: t('yesGoOn', '是，继续'),
        cancelText: signIn,
      })
    const signsIn = await dialogs.choose({
      content: t('whoTakesOver', '本班次已交班，谁接班？'),
      confirmText: signIn,
      // The cashier who closed last night may open this morning, and would sell in last night's shift.
      cancelText: t('stillCashier', '还是 {0}', [employeeTypeName, shiftsName].filter(Boolean).join(' · ')),
    })
    return signsIn === false
  }
  /** Returns whether the till stays signed in. */
  async function askWhoSells() {
    if (!asksWhoSells()) return true
    askedOn = today.value
    // The salesperson of the day before, or of the last shift, may not be here.
    const staysSignedIn = await stillHolds()
    if (staysSignedIn) {
      signInTill(state.posLogin!)
      sellAsUsual()
      void learnNewcomers()
    } else {
      setSalesman()
      keepSale()
      await signInAgain()
    }
    return staysSignedIn
  }
  let pendingQuestion: Promise<boolean> | undefined
  /** Asks only once: the first piece of a day may be scanned while the question is still open. */
  const askForTheDay = () => (pendingQuestion ??= askWhoSells().finally(() => (pendingQuestion = undefined)))
  /** Whether a page above may take or pay out money beside the sale. While one is open, its shift gets that money. */
  const mayMoveMoney = async () => cart().length > 0 || mustBeFinished() || askForTheDay()
  /** Lets another cashier or shift take over; the sale stays as it is. */
  async function signInAgain() {
    changesCashier = true
    await page.stack.redirect('/pages/mobilePOS/login/login')
  }
  /** Whether a sale has begun, and the till hasn't asked yet whether cashier and shift are still the same. */
  let hasUncheckedSale = false
  /**
   * Goods may be added from a page above, which isn't disturbed. A sale for which money was taken keeps its cashier and
   * salesperson. For a sale that was left alone, the till first asks whether its customer is still here.
   */
  function askWhoBegins() {
    if (!hasUncheckedSale || !page.isShown.value || mustBeFinished() || sale.leftAt) return
    hasUncheckedSale = false
    void askForTheDay()
  }
  const hasGoods = () => stage.value === 'open' && cart().length > 0
  watch(hasGoods, (isBegun) => {
    hasUncheckedSale = isBegun
    askWhoBegins()
  })

  /**
   * Between two shifts or days there is no sale: that is when a till that is never closed gets a new version of the
   * app. On a new day it forgets the last customer, and asks whether cashier and shift are still the same before the
   * first one comes. On the day of a handover that question waits for the first goods: otherwise the person who closes
   * the shop would see it.
   */
  function beginDay() {
    const isIdle = stage.value === 'open' && page.isShown.value && !cart().length && !mustBeFinished()
    if (!isIdle || !asksWhoSells() || takeNewVersion()) return
    if (!state.posLogin?.signedInOn && askedOn === today.value) return
    clearSale()
    void askForTheDay()
  }
  watch([today, hasGoods, mustBeFinished], beginDay)
  page.onShow(() => {
    if (finishWhatWaits()) return
    // After the payment page closes, the cart is visible again.
    if (stage.value === 'open') goOnWithSale()
    askWhoBegins()
    beginDay()
  })
  page.onLook(() => stage.value === 'open' && void loadOldSwitches())

  // After a reload, the pages above the cart wait for these values.
  watch([stage, failure], ([now, fault]) => {
    tillIsOpen.value = now === 'open'
    tillIsElsewhere.value = now === 'elsewhere'
    tillOpeningFailed.value = !!fault
  })
  onScopeDispose(() => (tillIsOpen.value = tillIsElsewhere.value = tillOpeningFailed.value = false))

  void open()

  /** Leaving ends the sale, unless money was taken: then it waits for whoever opens this till next. */
  page.onLeave(async () => {
    if (stage.value !== 'open' || changesCashier) return true
    if (mustBeFinished())
      return dialogs.confirm({
        content: t('leavePaidSale', '已收款的销售会保留，下次打开收银时继续。'),
        confirmText: t('leave', '离开'),
        cancelText: t('goOnSelling', '继续收银'),
      })
    const mayLeave =
      !cart().length ||
      (await dialogs.confirm({
        content: t('leaveOpenSale', '离开后会清空 {0} 行未结算的商品。', cart().length),
        confirmText: t('leaveAndClear', '清空并离开'),
        cancelText: t('goOnSelling', '继续收银'),
        destroys: true,
      }))
    if (mayLeave) {
      stopAsking()
      clearSale()
      setSalesman()
    }
    return mayLeave
  })

  return { stage, failure, salespersons, choosesSalesman, mayMoveMoney, signInAgain, retry: open }
}
