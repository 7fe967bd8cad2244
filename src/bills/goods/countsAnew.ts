import { FLOAT_CALC } from '@/common'
import { dialogs } from '@/platform'
import type { Bill, BillHeader } from '../bill/kind'
import { cachedDataKey } from '../questions/kept'
import { giveUpScans } from './scanCache'

/**
 * Before goods are scanned: a bill that came filled in takes no piece more, or counts each one a second time. Its user counts
 * what is there from 0, or corrects it by hand. Answers whether to go on; `clear` empties it, and `goOn` leaves it as it is:
 * where more may come in. `goOnText` says so where no piece is added.
 */
export async function countsAnew<H extends BillHeader>(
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
  // Going back opens nothing.
  if (!isAnew) return isAnew === false && !!goOn && goOn()
  await clear()
  if (bill.totalQty) return false
  // What the scan page has kept is counted again with the others.
  giveUpScans(cachedDataKey(bill))
  return true
}
