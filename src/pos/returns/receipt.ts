import { maySell } from '../counter/mayEnterGoods'
import { openSoldOrder } from '../counter/open'
import { askSoldOrder } from './soldOrder'

/**
 * Returns a function that opens the order with this number, whichever shop has sold it, if the user may look at orders. Only
 * the whole number works: a part of it mustn't show what others have bought elsewhere.
 */
export async function orderOfReceipt(code: string) {
  if (!maySell('onDutyInquiry')) return undefined
  const found = await askSoldOrder(code, { quiet: true }).catch(() => undefined)
  return found?.billCode?.toLowerCase() === code.toLowerCase() ? () => openSoldOrder(found.billCode) : undefined
}
