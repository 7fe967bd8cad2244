/**
 * Opens the till, restores the sale that it was closed with, and hands the shift over.
 * Begin with `start.ts`, which loads what a till needs, and `shift.ts`.
 */
export { paymentMethodsFor } from './addresses'
export { startBeside, type Companion } from './companions'
export { closeScreen, followCustomerDisplay, openCustomerDisplay, openWithUrl } from './customerDisplay'
export { goOnWithSale, isSaleForgotten, restoreSale, saleOfOtherTill } from './restoreSale'
export {
  endDays,
  endOfHandover,
  forgottenDays,
  handoverPage,
  handoversSince,
  coversDay,
  hasShiftEnded,
  hasEndedElsewhere,
  isHandedOver,
  isSignInOutdated,
  lastHandoverOf,
  lastSecond,
  leaveShift,
  lookForHandovers,
  unfinishedShopName,
  signInTill,
} from './shift'
export { basicData, getShopInfo, loadedBeside, usualSalesman } from './start'
