import type { Bill } from '@/bills/bill'
import type { useTips } from '@/bills/goods'
import type { LineChanges } from '@/bills/lines'
import { isSound, linesToName } from '@/bills/review'
import { merge } from '@/changes'
import { patch } from '@/common'
import { toast } from '@/platform'
import type { PurchaseHeader, Refusal } from './kind'
import { excessTips, stockTips, withNames } from './tips'
import { typedLines } from './useSums'

/** The refusal of the last save, and whether the user goes on all the same. */
export interface Objection {
  refusal?: Refusal
  isMeant: boolean
}

/** How a purchase bill is saved: its lines by a call of their own, and then its header. */
export function savingOf(
  bill: Bill<PurchaseHeader>,
  objection: Objection,
  { askUser, complete }: { askUser: ReturnType<typeof useTips>; complete: () => Promise<unknown> },
) {
  const { t } = bill

  /**
   * Saves lines, or the header. Goods that were refused are shown, and stay as they were typed or scanned; if the user
   * insists, they are saved again.
   * The bill is then loaded again with its lines, and what was chosen in the header is put over it.
   */
  async function saveLines(changes?: LineChanges): Promise<boolean> {
    objection.refusal = undefined
    const [loadedHeader, editedHeader] = [bill.loadedHeader(), { ...bill.header }]
    const needsHeaderMerge = bill.isModify && !!(changes?.add?.length || changes?.upd?.length)
    const isSaved = await bill.saveData(changes)
    if (isSaved && needsHeaderMerge && !bill.failed)
      patch(bill, { header: merge(loadedHeader, editedHeader, bill.header).record, isModify: true })
    const refusal = objection.refusal as Refusal | undefined
    if (isSaved || !refusal?.rows) return isSaved
    const lines = [await linesToName(bill), changes?.upd ?? [], changes?.add ?? []].flat()
    const rows = withNames(refusal.rows, lines)
    // A user who has insisted once, and is refused again, can't go on.
    const settings = { ...bill.parameters.values, ...(objection.isMeant && { KC0004: '0' }) }
    const answer = await askUser(refusal.isStock ? stockTips(t, rows, settings) : excessTips(t, rows))
    if (answer?.operateType !== 'continue') return false
    objection.isMeant = true
    return saveLines(changes).finally(() => (objection.isMeant = false))
  }

  /** The lines first, then the header. */
  async function handleSave(): Promise<boolean> {
    if (!bill.id) await complete()
    if ((bill.isModify || !bill.id) && !isSound(bill)) return false
    if (bill.isDtlModify && (!(await saveLines({ upd: typedLines(bill) })) || bill.failed)) return false
    return !bill.isModified && !!bill.id ? true : saveLines()
  }

  /** Saves quantities typed into the lines, since these are loaded anew with the next change. */
  const saveTyped = async () => !bill.isDtlModify || saveLines({ upd: typedLines(bill) })

  /** Called before lines are changed on the back end: the header must be saved, and typed quantities are. */
  async function mayChange() {
    if (!bill.isModifiable) return false
    if (!bill.id) return handleSave()
    if (bill.isModify) toast(t('saveChanges', '请先保存修改的明细数据！'))
    return !bill.isModify && saveTyped()
  }

  return {
    saveLines,
    handleSave,
    saveTyped,
    mayChange,
    /** Checks that goods may be added, and ends a search, because its results wouldn't show them. */
    mayEnter: async () => (await mayChange()) && bill.search(''),
  }
}
