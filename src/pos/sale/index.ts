/**
 * The sale that is being rung up: its goods, its order, its money, and how the device keeps it. Screens only read it.
 * Begin with `sale.ts`, which has a line of the cart and the kinds of sale; `state.ts` has all that a sale knows.
 */
export { noteOnOrder, sellAs, setFoodCode, setSalesman } from './change'
export { isLocked, mustBeFinished, readOnlyCheckout as checkout } from './checkout'
export { invoiceWish, setInvoiceWish, type InvoiceWish } from './invoiceWish'
export { followSale, keepSale } from './keepSale'
export { chosenAddress, chosenBatches, openSale } from './kept'
export { onDisk } from './onDisk'
export { endOfDay, noteTaking, openDay, type OpenDay } from './openDays'
export {
  isWrittenOff,
  paymentKinds,
  paymentOf,
  walletKinds,
  type Currency,
  type OpenTrade,
  type Payment,
  type PaymentMethod,
  type WalletMethod,
} from './payment'
export { cart, isDelivery, order, salesman, salesWith, saleTypes, till, type CartLine, type Employee } from './sale'
export { atCounter, readOnlySale as sale } from './state'
