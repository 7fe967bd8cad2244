import { FLOAT_CALC } from '@/common'
import { dialogs } from '@/platform'
import type { Bill, BillHeader } from '../bill/kind'
import { cachedDataKey } from '../questions/kept'
import { giveUpScans } from './scanCache'

/**
 * Called before goods are scanned into a bill that is already full, because it would accept no more pieces, or count
 * each piece twice. The user counts again from 0, or corrects the bill by hand. Returns whether to go on. `clear`
 * empties the bill; `goOn` keeps its pieces, for bills that can take more. `goOnText` is the text of that choice if no
 * piece is added.
 */
export async function askToRecount<H extends BillHeader>(
  bill: Bill<H>,
  clear: () => Promise<unknown>,
  goOn?: () => Promise<boolean>,
  goOnText?: string,
) {
  const { t } = bill
  const pieces = FLOAT_CALC.add(bill.totalQty, bill.scansLeft())
  const question = {
    content: t('fullCountAnew', '数量已满。已有 {0} 件，清除后按实物重新清点？', pieces),
    confirmText: t('countAnew', '清除并清点'),
    destroys: true,
    ...(goOn && { cancelText: goOnText ?? t('addToThese', '保留 {0} 件并累加', pieces) }),
  }
  const isAnew = await dialogs.choose(question)
  // Going back opens no page.
  if (!isAnew) return isAnew === false && !!goOn && goOn()
  await clear()
  if (bill.totalQty) return false
  // What the scan page has kept is counted again too, so it is discarded.
  giveUpScans(cachedDataKey(bill))
  return true
}
