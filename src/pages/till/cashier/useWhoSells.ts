import { ref, watch, type Ref } from 'vue'
import type { Translate } from '@/api'
import { dialogs, takeNewVersion, withLoading } from '@/platform'
import { changeSalesman } from '@/pos/cart'
import { employeesOf, useTillTexts } from '@/pos/counter'
import { clearSale } from '@/pos/members'
import { cart, keepSale, mustBeFinished, sale, setSalesman, till, type Employee } from '@/pos/sale'
import { hasEndedElsewhere, hasShiftEnded, isSignInOutdated, signInTill, usualSalesman } from '@/pos/shift'
import { state, today } from '@/store'

/**
 * Assigns the goods in the cart to the till's usual salesperson too, unless they were on hold or money was taken.
 * Without a usual one, somebody has to be chosen.
 */
export function sellAsUsual(salespersons: Employee[]) {
  const usual = usualSalesman(salespersons)
  if (usual && !mustBeFinished() && !sale.sdPosCacheorder) changeSalesman(usual)
  else setSalesman(usual)
}

/**
 * Asks whether cashier and shift are still the same. After a handover the next shift is expected, so the large button
 * signs it in.
 */
async function askCashier(t: Translate) {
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

interface Host {
  isOpen: () => boolean
  /** Whether the till is open, and no page covers its cart. */
  isInView: () => boolean
  salespersons: Ref<Employee[]>
  /** Lets another cashier or shift take over. */
  signInAgain: () => Promise<unknown>
}

/** Knows who sells: the cashier and the shift that are signed in, and the salesperson of the next goods. */
export function useWhoSells({ isOpen, isInView, salespersons, signInAgain }: Host) {
  const t = useTillTexts()

  /** Whether the list of salespersons is open. */
  const choosesSalesman = ref(false)
  /** No salesperson is chosen yet, or the sale of a colleague has ended. */
  const lacksSalesman = () => isInView() && !state.salesman && salespersons.value.length > 0
  const stopOfferingSalespersons = watch(lacksSalesman, (lacks) => void (choosesSalesman.value ||= lacks))

  /** Loads new colleagues, since a till may stay open for weeks. Without an answer, the earlier list stays. */
  const learnNewcomers = () =>
    employeesOf(8, till(), { quiet: true }).then(
      (found) => (salespersons.value = found),
      () => {},
    )
  watch(choosesSalesman, (asks) => asks && void learnNewcomers())

  /** The day on which this page was opened, or has last asked who sells. */
  let askedOn = today.value
  async function ask() {
    if (!isSignInOutdated()) return true
    askedOn = today.value
    // The salesperson of the day before, or of the last shift, may not be here.
    const staysSignedIn = await askCashier(t)
    if (staysSignedIn) {
      signInTill(state.posLogin!)
      sellAsUsual(salespersons.value)
      void learnNewcomers()
    } else {
      setSalesman()
      keepSale()
      await signInAgain()
    }
    return staysSignedIn
  }
  let pendingQuestion: Promise<boolean> | undefined
  /**
   * Asks whether cashier and shift are still the same, unless they have signed in today and not handed over since.
   * Returns whether the till stays signed in. Asks only once: the first piece of a day may be scanned while the question
   * is still open.
   */
  const askWhoSells = () => (pendingQuestion ??= ask().finally(() => (pendingQuestion = undefined)))

  /** Whether a page above may take or pay out money beside the sale. While a sale is open, its shift gets that money. */
  const mayMoveMoney = async () => cart().length > 0 || mustBeFinished() || askWhoSells()

  /** Whether a sale has begun, and the till hasn't asked yet who sells. */
  let isNewSale = false
  /** Asks who sells before a customer is served, and never while one is. */
  function askBeforeSale() {
    // Goods may be added from a page above, which isn't disturbed. A sale for which money was taken keeps its cashier and
    // salesperson.
    if (!isInView() || mustBeFinished()) return
    if (isNewSale) {
      // For a sale that was left alone, the till first asks whether its customer is still here.
      if (sale.leftAt) return
      isNewSale = false
      return void askWhoSells()
    }
    if (cart().length || !isSignInOutdated()) return
    // Between two shifts or days there is no sale: that is when a till that is never closed gets a new version of the app.
    if (takeNewVersion()) return
    // On the day of a handover the question waits for the first goods: otherwise the person who closes the shop would see
    // it.
    if (!state.posLogin?.signedInOn && askedOn === today.value) return
    // The last customer of the day before isn't the first one of this day.
    clearSale()
    void askWhoSells()
  }
  const hasGoods = () => isOpen() && cart().length > 0
  watch([hasGoods, today, mustBeFinished], ([isBegun], [wasBegun]) => {
    // Neither a new day nor the end of a payment interrupts a sale.
    if (isBegun && wasBegun) return
    isNewSale = isBegun
    askBeforeSale()
  })

  return { choosesSalesman, stopOfferingSalespersons, askWhoSells, askBeforeSale, mayMoveMoney }
}
