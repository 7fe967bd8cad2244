import { patch } from '@/common'
import { askOpenQuestions } from '../counter/openQuestions'
import { restoreSalesman } from '../sale/change'
import { checkout } from '../sale/checkout'
import { keepSale } from '../sale/keepSale'
import { chosenAddress } from '../sale/kept'
import { order, saleTypes } from '../sale/sale'
import { newSale, sale } from '../sale/state'
import { releaseAll, releaseUnanswered } from './benefits'
import { forgetJoiningMember } from './member'
import { endSaleName } from './saleName'

/**
 * Empties the sale for the next customer: nothing of the last one's benefits stays. The salesperson does, and so does
 * a number that no order has used.
 */
export function clearSale({ codeWasUsed = false, keepsName = false } = {}) {
  const billCode = sale.mayBeOnHold ? '' : order().billCode
  // The order has used up what was reserved for it.
  if (codeWasUsed) releaseUnanswered()
  else releaseAll()
  forgetJoiningMember()
  restoreSalesman()
  patch(sale, newSale())
  sale.currentSalesType = saleTypes.normal
  if (!codeWasUsed) sale.POSMainTableData.billCode = billCode
  checkout.payments = []
  checkout.trades = []
  checkout.order = undefined
  chosenAddress.remove()
  if (!keepsName) endSaleName()
  keepSale()
  askOpenQuestions()
}
