/**
 * Words, dates and currencies of bills. `useBillTexts` reads the texts that all of them share.
 */
export { dateHandler, getTimerange } from './billDates'
export { useBillTexts } from './billTexts'
export { signOf } from './currency'
export { quantityText } from './quantityText'
