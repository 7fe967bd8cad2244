import { onScopeDispose, watch } from 'vue'
import type { Translate } from '@/api'
import { dateText } from '@/common'
import { dialogs, usePage } from '@/platform'
import { loadOldSwitches, tillIsElsewhere, tillIsOpen, tillOpeningFailed, useTillTexts } from '@/pos/counter'
import { clearSale } from '@/pos/members'
import { cart, mustBeFinished, order, sale, setSalesman } from '@/pos/sale'
import { goOnWithSale } from '@/pos/shift'
import { unfinishedService } from '@/tillServices'
import { state } from '@/store'
import { useOpening } from './useOpening'
import { sellAsUsual, useWhoSells } from './useWhoSells'

const paymentPage = '/pages/mobilePOS/paymentInterface/paymentInterface'

/** The customer whose goods lie here may have been served elsewhere: the next one mustn't pay for them. */
async function askWhoseGoods(t: Translate) {
  const content = t(
    'stillThisCustomer',
    '{0} 的 {1} 件商品还没有结算，顾客还在吗？',
    dateText(sale.leftAt, 'H:i'),
    Math.abs(order().qty) || cart().length,
  )
  if (await dialogs.destroy(content, t('clearCart', '清空商品'), t('goOnSelling', '继续收银'))) clearSale()
  else goOnWithSale()
}

/** What the till does when it opens, when its cart comes into view again, and when it is left. */
export function useTill() {
  const page = usePage()
  const t = useTillTexts()
  const { stage, failure, salespersons, open } = useOpening(begin)
  const isOpen = () => stage.value === 'open'
  const isInView = () => isOpen() && page.isShown.value
  /** Lets another cashier or shift take over. `onLeave` doesn't run for a page that is replaced, so the sale stays. */
  const signInAgain = () => page.stack.redirect('/pages/mobilePOS/login/login')
  const { choosesSalesman, stopOfferingSalespersons, askWhoSells, askBeforeSale, mayMoveMoney } = useWhoSells({
    isOpen,
    isInView,
    salespersons,
    signInAgain,
  })

  /** Whether the till was closed while a customer waits for the end of this sale. */
  let saleWaits = false
  /** The till has just opened, and asks one question after the other. */
  async function begin() {
    if (!state.salesman) {
      sellAsUsual(salespersons.value)
      if (!salespersons.value.length)
        await dialogs.alert(t('NoSalespersonsInCurrentStore', '当前店铺没有营业员，请前往erp职员设置'))
    }
    saleWaits = mustBeFinished()
    if (sale.leftAt && !saleWaits) await askWhoseGoods(t)
    // On the day of a handover, only a till that opens asks before there are goods.
    if (resume() && !cart().length) await askWhoSells()
  }

  /** The cart comes into view. Returns false if a page covers it, or has to be opened first. */
  function resume() {
    if (!isInView()) return false
    // Unfinished work comes first, since customers wait for it. A page above this one resumes its own.
    const nextPage = saleWaits && mustBeFinished() ? paymentPage : unfinishedService()
    saleWaits = false
    if (nextPage) {
      void page.stack.open(nextPage)
      return false
    }
    // Only now, because the payment page says since when a paid sale has waited.
    goOnWithSale()
    askBeforeSale()
    return true
  }
  page.onShow(resume)
  page.onLook(() => isOpen() && void loadOldSwitches())

  // After a reload, the pages above the cart wait for these values.
  watch([stage, failure], ([now, fault]) => {
    tillIsOpen.value = now === 'open'
    tillIsElsewhere.value = now === 'elsewhere'
    tillOpeningFailed.value = !!fault
  })
  onScopeDispose(() => (tillIsOpen.value = tillIsElsewhere.value = tillOpeningFailed.value = false))

  /** Leaving ends the sale, unless money was taken: then it waits for whoever opens this till next. */
  page.onLeave(async () => {
    if (!isOpen()) return true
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
      stopOfferingSalespersons()
      clearSale()
      setSalesman()
    }
    return mayLeave
  })

  void open()

  return { stage, failure, salespersons, choosesSalesman, mayMoveMoney, signInAgain, retry: open }
}
