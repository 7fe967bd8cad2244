/**
 * What is due, and how money, gift cards, accounts and shopping credit pay for it.
 * Begin with `money.ts`. Wallets are in `@/pos/settlement`.
 */
export {
  cutCardCode,
  followGiftCards,
  freeLostReservation,
  offerFreedBenefits,
  releaseBalances,
  returnStored,
  sellAtRegularPrice,
  useGiftCard,
} from './balances'
export { methods } from '../sale/sale'
export {
  AutomaticErasureCashReceipts,
  changeAmount,
  collectedMoney,
  currencies,
  due,
  dueFor,
  foreignCurrency,
  isCash,
  payable,
  returnCollectionAmount,
  returnOtherPayAmount,
  settledBy,
  toBePaidAmount,
} from './money'
export { inCurrency } from './convert'
export { creditCustomer, GetZezuRovoBlance } from './shoppingCredit'
