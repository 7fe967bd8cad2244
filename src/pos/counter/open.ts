import { onMounted, onScopeDispose, ref, watch } from 'vue'
import { setCurrencySign } from '@/common'
import { navigateForPad } from '@/components'
import { device, dialogs, pageAddress, pages, usePage, type PageStack } from '@/platform'
import { state } from '@/store'
import { sale } from '../sale/state'
import type { ListedGoods } from '../stock/listedGoods'
import type { CartLine } from '../sale/sale'
import { useTillTexts } from './texts'

export const cashierPage = '/pages/mobilePOS/POSCashier/POSCashier'

/** The cashier's page has loaded all that a till needs. */
export const tillIsOpen = ref(false)
// Outside the till, amounts are in yuan, also for a user who comes from a till in Hong Kong.
setCurrencySign(() => (tillIsOpen.value ? state.organizationFunctionalCurrency?.symbol : undefined))
/** The till is open in another window: this one says so, and doesn't sell. */
export const tillIsElsewhere = ref(false)
/** The till couldn't be opened, and offers another try. */
export const tillOpeningFailed = ref(false)

/**
 * For pages above the cart or beside it: runs `begin` once the till is open, which takes a moment after a reload. A page that
 * was opened by its address alone is replaced by the till. In the copy of a window that sells, or above a till that doesn't
 * open, the page closes.
 */
export function useOpenTill(begin: () => unknown) {
  const { stack } = usePage()
  onMounted(() => {
    if (tillIsOpen.value) return begin()
    if (!pages.root.pages.some(({ route }) => cashierPage.endsWith(route))) return stack.redirect(cashierPage)
    if (tillIsElsewhere.value || tillOpeningFailed.value) return backTo()
    const stop = watch([tillIsOpen, tillIsElsewhere, tillOpeningFailed], ([isOpen]) => {
      stop()
      if (isOpen) begin()
      else void backTo()
    })
  })
}

/** Closes the pages above a page of the till, by default all those above the cart. */
export function backTo(address = cashierPage) {
  const openPages = pages.root.pages
  const at = openPages.findIndex(({ route }) => address.endsWith(route))
  return at < 0 ? Promise.resolve(false) : pages.root.back(openPages.length - 1 - at)
}

/** Goes back to the cart. If its page is no longer open, as when a payment has outlived it, the till is opened anew. */
export const toCashier = () =>
  pages.root.pages.some(({ route }) => cashierPage.endsWith(route)) ? backTo() : pages.root.redirect(cashierPage)

/**
 * Closes what is open beside the cart, because its customer has paid. An order with goods ticked for a return stays: the
 * return had to wait for the end of this sale.
 */
export function clearBesideCart() {
  const pane = pages.root.pages.find(({ route }) => cashierPage.endsWith(route))?.panes.get('right')
  if (pane && !pane.holdsUnsaved()) pane.clear()
}

/** Opens a page of the till: above the cart on a phone, beside it on a tablet. */
export const openBeside = (route: string, query: Record<string, unknown>) =>
  navigateForPad('reset', { url: pageAddress(`/pages/mobilePOS/${route}`, query), control: 'right' })

/** Choices on open pages that don't count until they are confirmed there. */
const choices = new Set<{ stack: PageStack; isChosen: () => boolean }>()
/** Lets a page that may stand beside the cart report whether something is chosen there. */
export function reportUnconfirmed(isChosen: () => boolean) {
  const choice = { stack: usePage().stack, isChosen }
  choices.add(choice)
  onScopeDispose(() => choices.delete(choice))
}

/**
 * On a tablet the button that takes the money is next to the one that adds what was just chosen. A cashier who taps the wrong one
 * is asked, and may go on without it.
 */
export function useUnconfirmedCheck() {
  const { pane } = usePage()
  const t = useTillTexts()
  return async function goesWithout() {
    const rightPane = device.isPad && pane('right')
    if (!rightPane || ![...choices].some(({ stack, isChosen }) => stack === rightPane && isChosen())) return true
    const isConfirmed = await dialogs.confirm({
      content: t('chosenBeside', '旁边选好的还没有计入'),
      confirmText: t('settleWithout', '继续结算'),
      cancelText: t('goBack', '返回'),
    })
    if (isConfirmed) rightPane.clear()
    return isConfirmed
  }
}

/** Opens goods, or a package, that a user tapped in a list. */
export const openGoods = (goods: ListedGoods) =>
  openBeside(
    goods.isPackage
      ? 'packageProduct/packageProductDetails/packageProductDetailsRouter/index'
      : 'chooseDetails/chooseDetailsRouter/chooseDetailsRouter',
    { data: goods },
  )

/** Opens the page of a cart line, with all its details. */
export function openLine(line: CartLine) {
  sale.commodityCollectionClick = line.lineId
  return openBeside('commodityDetail/commodityDetail', { line: line.lineId })
}

/**
 * Opens a sold order, to view it, print it again or return its goods. `isApproved` means that the office lets this shop take
 * back another shop's goods: the order is treated like its own.
 */
export const openSoldOrder = (billCode: string, { isApproved = false } = {}) =>
  openBeside('onDutyInquiry/onDutyInquiryDetailsRouter/onDutyInquiryDetailsRouter', {
    billCode,
    ...(isApproved && { isApproved }),
  })
