import { maySell } from '../counter/mayEnterGoods'
import { openSoldOrder } from '../counter/open'
import { askSoldOrder } from './soldOrder'

/**
 * The way to the order that has this number, whichever shop has sold it, for whoever may look at orders. Only the whole number
 * opens one: nobody reads by a part of it what others have bought elsewhere.
 */
export async function orderOfReceipt(code: string) {
  if (!maySell('onDutyInquiry')) return undefined
  const found = await askSoldOrder(code, { quiet: true }).catch(() => undefined)
  return found?.billCode?.toLowerCase() === code.toLowerCase() ? () => openSoldOrder(found.billCode) : undefined
}
