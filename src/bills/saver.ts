import { nextTick } from 'vue'
import { showError, type Outcome } from '@/api'
import { dialogs, toast, withLoading, type usePage } from '@/platform'
import type { Bill, BillHeader, RecentBill } from './kind'
import type { LineChanges } from './line'
import { refreshSet, reloadChanged } from './refreshSet'
import { clearCurrentCachedData } from './goods/scanCache'
import { wasSaved } from './wasSaved'

/** Under which the scan page keeps a bill's unsaved scans. */
export const cachedDataKey = ({ kind, id }: Pick<Bill, 'id'> & { kind: { pageKey: string } }) => `${kind.pageKey}-${id}`

/**
 * Sends a bill. When no answer comes, the bill may have been saved all the same, so it is never simply sent again: a
 * saved one is loaded anew and its pieces are counted, and a new one is looked for among today's bills.
 */
export function saver<H extends BillHeader>(bill: Bill<H>, page: ReturnType<typeof usePage>) {
  const { t, kind } = bill
  /** The save that went unanswered, with the header that it sent and the pieces that the bill had before. */
  let unanswered: { header: H; changes: LineChanges; savedQty: number } | undefined

  const askForTwin = (bills: RecentBill[]) =>
    new Promise<RecentBill | 'none' | undefined>((resolve) => {
      bill.recent = { bills, choose: (choice) => ((bill.recent = undefined), resolve(choice)) }
    })

  const tellReloaded = () => toast(t('billReloaded', '已重新载入单据，请核对后继续'))
  const forgetScans = ({ areScans }: LineChanges) => areScans && clearCurrentCachedData(cachedDataKey(bill))

  /** Finds out what became of the last save. Answers whether these changes are on the bill. */
  async function lookAgain(changes: LineChanges) {
    const last = unanswered!
    const isSame = JSON.stringify([bill.header, changes]) === JSON.stringify([last.header, last.changes])
    if (!(await bill.loadData())) return false
    unanswered = undefined
    const isSaved = wasSaved(last.changes, last.savedQty, bill.savedQty, kind.qtyKey)
    if (isSaved) {
      forgetScans(last.changes)
      refreshSet()
    }
    // What was changed since then is gone with the old bill.
    const isAll = !!isSaved && isSame
    if (isAll) toast(t('savedAfterAll', '刚才的修改已经保存'))
    else if (isSaved === false) toast(t('notSavedAfterAll', '刚才的修改没有保存，请重新操作'))
    else tellReloaded()
    return isAll
  }

  /** Looks for a new bill that may be there already. Answers whether it is still to be sent. */
  async function lookForTwin({ header }: { header: H }) {
    try {
      const bills = await withLoading(t('loading', '加载中'), async () => (await kind.recent?.(header)) ?? [])
      const twin = bills.length ? await askForTwin(bills) : 'none'
      if (!twin) return false
      unanswered = undefined
      if (twin === 'none') return true
      await took(twin.id)
      // What was changed since is not on it.
      if (!bill.failed) tellReloaded()
    } catch (error) {
      showError(error)
    }
    return false
  }

  /** The bill is saved under this id: what was sent is not sent again, even if the bill can't be loaded now. */
  async function took(id: number) {
    if (id !== bill.id) page.rename({ id })
    bill.id = bill.header.id = id
    bill.lines = bill.lines.filter((line) => line.rowStatus !== 'del')
    for (const line of bill.lines) delete line.rowStatus
    Object.assign(bill, { isModify: false, isDtlModify: false, delUniqueIdData: [], savedQty: NaN, version: bill.version + 1 })
    await reloadChanged(bill)
  }

  /** Goods whose entry page has closed are nowhere else: a refusal must not be their end. */
  const wantsAnotherTry = ({ add, areScans }: LineChanges) =>
    !!add?.length && !areScans && page.shown.value &&
    dialogs.confirm({
      title: t('Tips', '提示'),
      content: t('goodsNotSaved', '刚才录入的商品没有保存，是否再试一次？'),
      confirmText: t('retry', '重试'),
      cancelText: t('giveUp', '放弃'),
    })

  return async function saveData(changes: LineChanges = {}): Promise<boolean> {
    if (unanswered && bill.id) return lookAgain(changes)
    if (unanswered && !(await lookForTwin(unanswered))) return false
    let outcome: Outcome | undefined
    const isSaved = await withLoading(t('isSaving', '保存中'), async () => {
      try {
        const { id } = await kind.save(bill.header, changes)
        forgetScans(changes)
        await took(id)
        return true
      } catch (error) {
        showError(error)
        outcome = (error as { outcome?: Outcome }).outcome
        return false
      }
    })
    if (outcome !== 'unknown') return isSaved || ((await wantsAnotherTry(changes)) && saveData(changes))
    unanswered = { header: { ...bill.header }, changes, savedQty: bill.savedQty }
    refreshSet()
    await nextTick()
    await dialogs.alert({
      title: t('Tips', '提示'),
      content: bill.id
        ? t('saveUnanswered', '没有收到保存结果，单据可能已经保存。现在重新载入单据，请核对。')
        : t('newBillUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时，请先核对今天的单据。'),
    })
    return !!bill.id && lookAgain(changes)
  }
}
