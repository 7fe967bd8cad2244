import { onMounted, onScopeDispose, ref, watch } from 'vue'
import { setOwnSign } from '@/common'
import { navigateForPad } from '@/components'
import { device, dialogs, pageAddress, pages, usePage, type PageStack } from '@/platform'
import { state } from '@/store'
import { sale } from '../sale/state'
import type { ListedGoods } from '../stock/listed'
import type { CartLine } from '../sale/sale'
import { useTillTexts } from './texts'

export const cashierPage = '/pages/mobilePOS/POSCashier/POSCashier'

/** The cashier's page has loaded all that a till needs. */
export const tillIsOpen = ref(false)
// The office counts in yuan, also for a user who comes from a till in Hong Kong.
setOwnSign(() => (tillIsOpen.value ? state.organizationFunctionalCurrency?.symbol : undefined))
/** The till is open in another window: this one says so, and doesn't sell. */
export const tillIsElsewhere = ref(false)
/** The till couldn't be opened, and offers another try. */
export const tillIsShut = ref(false)

/**
 * For what stands above the cart or beside it: `begin` runs once the till is open. After a reload that takes a moment;
 * a page that was opened by its address alone gives way to the till, and so does one in the copy of a window that sells,
 * or above a till that doesn't open.
 */
export function useOpenTill(begin: () => unknown) {
  const { stack } = usePage()
  onMounted(() => {
    if (tillIsOpen.value) return begin()
    if (!pages.root.pages.some(({ route }) => cashierPage.endsWith(route))) return stack.redirect(cashierPage)
    if (tillIsElsewhere.value || tillIsShut.value) return backTo()
    const stop = watch([tillIsOpen, tillIsElsewhere, tillIsShut], ([isOpen]) => {
      stop()
      if (isOpen) begin()
      else void backTo()
    })
  })
}

/** Closes what stands above a page of the till, or all of it. */
export function backTo(address = cashierPage) {
  const open = pages.root.pages
  const at = open.findIndex(({ route }) => address.endsWith(route))
  return at < 0 ? Promise.resolve(false) : pages.root.back(open.length - 1 - at)
}

/** Back to the cart. A payment that outlived it opens the till. */
export const toCashier = () =>
  pages.root.pages.some(({ route }) => cashierPage.endsWith(route)) ? backTo() : pages.root.redirect(cashierPage)

/** Opens a page of the till: above the cart on a phone, beside it on a tablet. */
export const openBeside = (route: string, query: Record<string, unknown>) =>
  navigateForPad('reset', { url: pageAddress(`/pages/mobilePOS/${route}`, query), control: 'right' })

/** What is chosen on open pages, and counts once it is confirmed there. */
const choices = new Set<{ stack: PageStack; isChosen: () => boolean }>()
/** A page that may stand beside the cart says whether something is chosen there. */
export function tellChosen(isChosen: () => boolean) {
  const own = { stack: usePage().stack, isChosen }
  choices.add(own)
  onScopeDispose(() => choices.delete(own))
}

/**
 * On a tablet the button that takes the money is next to the one that adds what was just chosen. A cashier who taps the wrong one
 * is asked, and may go on without it.
 */
export function useChosenBeside() {
  const { pane } = usePage()
  const t = useTillTexts()
  return async function goesWithout() {
    const right = device.isPad && pane('right')
    if (!right || ![...choices].some(({ stack, isChosen }) => stack === right && isChosen())) return true
    const may = await dialogs.confirm({
      content: t('chosenBeside', '旁边选好的还没有计入'),
      confirmText: t('settleWithout', '继续结算'),
      cancelText: t('goBack', '返回'),
    })
    if (may) right.clear()
    return may
  }
}

/** The goods that somebody tapped in the browser, or the package. */
export const openGoods = (goods: ListedGoods) =>
  openBeside(
    goods.isPackage
      ? 'packageProduct/packageProductDetails/packageProductDetailsRouter/index'
      : 'chooseDetails/chooseDetailsRouter/chooseDetailsRouter',
    { data: goods },
  )

/** A line of the cart with all that can be said about it. */
export function openLine(line: CartLine) {
  sale.commodityCollectionClick = line.lineId
  return openBeside('commodityDetail/commodityDetail', { line: line.lineId })
}

/**
 * A sold order, to look at, print again or take goods back of. Where the office has agreed that this shop takes another one's
 * goods back, it is like an order of its own.
 */
export const openSoldOrder = (billCode: string, { isApproved = false } = {}) =>
  openBeside('onDutyInquiry/onDutyInquiryDetailsRouter/onDutyInquiryDetailsRouter', {
    billCode,
    ...(isApproved && { isApproved }),
  })
