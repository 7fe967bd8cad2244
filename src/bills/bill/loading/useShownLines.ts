import { FLOAT_CALC, patch } from '@/common'
import { toast, withLoading } from '@/platform'
import type { Bill, BillHeader } from '../kind'
import type { BillLine } from '../../lines/line'
import { asLoaded } from '../../lines/asLoaded'
import { moreLines, mostLines } from '../../lines/moreLines'
import { unwatched } from '../../lines/unwatched'
import type { UserWork } from './fetchedBill'

/**
 * Which lines of a long bill are on its page: the first ones, then more as the user scrolls, all for a step that needs
 * them, or only those that are searched for.
 */
export function useShownLines<H extends BillHeader>(bill: Bill<H>, { seen, unsavedChanges }: UserWork<H>) {
  const { kind, t } = bill

  /** By how many pieces the user has changed a line. */
  const changeOf = ({ rowStatus, originQty = 0, [kind.qtyKey]: qty }: BillLine) =>
    FLOAT_CALC.subtract(rowStatus === 'del' ? 0 : Number(qty || 0), originQty)

  async function loadNext(take?: number) {
    if (bill.lines.length >= bill.totalCount) return
    const { version } = bill
    const { items, totalCount } = await moreLines(kind, bill, take)
    // The whole bill was loaded again meanwhile.
    if (version !== bill.version) return
    const shownLines = unwatched(bill.lines)
    // After a colleague's change these lines are no longer among the loaded ones, and the user's changes to them are lost.
    const lostChanges = shownLines.filter((line) => line.rowStatus && !items.includes(line))
    for (const line of lostChanges) bill.totalQty = FLOAT_CALC.subtract(bill.totalQty, changeOf(line))
    if (lostChanges.length)
      toast(
        t(
          'changedUnderneath',
          '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。',
          t('colleague', '同事'),
        ),
      )
    const knownLines = new Set(shownLines)
    bill.lines = items.map((line) => (knownLines.has(line) ? line : asLoaded(kind, [line])[0]))
    bill.totalCount = totalCount
    const newLines = unwatched(bill.lines).filter((line) => !knownLines.has(line))
    seen.showMore(newLines)
    unsavedChanges.noteLoaded(newLines)
  }

  let request: Promise<void> | undefined
  /** Whoever needs lines while some are loading waits for these. */
  const load = (take?: number) => (request ??= loadNext(take).finally(() => (request = undefined)))

  async function loadAll() {
    const isPart = () => bill.lines.length < bill.totalCount
    const loadRest = async () => {
      // A service may return fewer lines than requested.
      for (let length = -1; isPart() && bill.lines.length > length;) {
        ;({ length } = bill.lines)
        await load(mostLines)
      }
    }
    if (isPart()) await withLoading(t('loading', '加载中'), loadRest)
    return bill.lines.filter((line) => line.rowStatus !== 'del')
  }

  async function search(text: string) {
    if (text === bill.searched) return true
    if (bill.isModified) {
      toast(t('saveChanges', '请先保存修改的明细数据！'))
      return false
    }
    const { searched } = bill
    patch(bill, { searched: text })
    // A search has other lines than the whole bill.
    const hasCome = await bill.loadOwn('all')
    // Otherwise the lines of the last search would pass for the whole bill.
    if (!hasCome) patch(bill, { searched })
    return hasCome
  }

  return {
    loadDtlData: () => load(),
    loadAll,
    linesOf: async ({ productCode }: Pick<BillLine, 'productCode'>) =>
      (await loadAll()).filter((line) => line.productCode === productCode),
    search,
  }
}
