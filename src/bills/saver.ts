import { nextTick } from 'vue'
import { isUnanswered, showError } from '@/api'
import { dialogs, storage, toast, withLoading, type usePage } from '@/platform'
import type { Bill, BillHeader, RecentBill } from './kind'
import type { LineChanges } from './line'
import { refreshSet, reloadChanged } from './refreshSet'
import { clearCurrentCachedData } from './goods/scanCache'
import { unansweredSave } from './unanswered'
import { holdGoods } from './lines/holdGoods'
import { wasSaved } from './wasSaved'

/** Under which the scan page keeps a bill's unsaved scans. */
export const cachedDataKey = ({ kind, id }: Pick<Bill, 'id'> & { kind: { pageKey: string } }) => `${kind.pageKey}-${id}`

/** At most goods that come on top of what a bill has, whatever that is. */
const isAddition = ({ upd, del, uniqueDel }: LineChanges) => ![upd, del, uniqueDel].some((rows) => rows?.length)

/** How often goods are put on top of a colleague's changes before the user hears of it. */
const tries = 3

/**
 * Sends a bill. When no answer comes, the bill may have been saved all the same, so it is never simply sent again: a
 * saved one is loaded anew and its pieces are counted, and a new one is looked for among today's bills. A refusal is
 * looked into as well: a browser sends a request again when its connection breaks, and then only the copy is refused.
 */
export function saver<H extends BillHeader>(bill: Bill<H>, page: ReturnType<typeof usePage>) {
  const { t, kind } = bill
  const key = () => cachedDataKey(bill)

  const askForTwin = (bills: RecentBill[]) =>
    new Promise<RecentBill | 'none' | undefined>((resolve) => {
      bill.recent = { bills, choose: (choice) => ((bill.recent = undefined), resolve(choice)) }
    })

  const tellReloaded = () => toast(t('billReloaded', '已重新载入单据，请核对后继续'))
  const forgetScans = ({ areScans }: LineChanges) => areScans && clearCurrentCachedData(key())

  /** Whether these changes are on the bill as it is now. Its pieces tell only as long as nobody else has touched it. */
  const isThere = (changes: LineChanges, before: number, after: number, { modifiedBy }: BillHeader) =>
    modifiedBy && modifiedBy !== storage.get('userName') ? undefined : wasSaved(changes, before, after, kind.qtyKey)

  let isLooking = false

  /** The bill has been loaded: what became of the save that nobody answered? Answers whether `now` is on the bill. */
  function settle(now?: { header: H; changes: LineChanges }) {
    const last = bill.id && !(isLooking && !now) ? unansweredSave.of<H>(key()) : undefined
    if (!last) return false
    unansweredSave.forget(key())
    const isSaved = isThere(last.changes, last.savedQty, bill.savedQty, bill.header)
    if (isSaved) {
      forgetScans(last.changes)
      refreshSet()
    }
    // What a bill holds until it is saved whole is nowhere else.
    if (isSaved === false && kind.merge) holdGoods(bill, last.changes.add ?? [])
    // What was changed since then is gone with the old bill.
    const isAll = !!isSaved && (!now || JSON.stringify([now.header, now.changes]) === JSON.stringify([last.header, last.changes]))
    if (isAll) toast(t('savedAfterAll', '刚才的修改已经保存'))
    else if (isSaved === false) toast(t('notSavedAfterAll', '刚才的修改没有保存，请重新操作'))
    else if (isSaved === undefined && last.changes.add?.length) void dialogs.alert({ title: t('Tips', '提示'), content: t('maybeSaved', '上次保存没有收到结果，之后单据又有变化，无法确定刚才的商品是否已经保存。请先核对数量，再继续录入。') })
    else tellReloaded()
    return isAll
  }

  async function lookAgain(changes: LineChanges) {
    const now = { header: { ...bill.header }, changes }
    isLooking = true
    const isLoaded = await bill.loadData().finally(() => (isLooking = false))
    return isLoaded && settle(now)
  }

  /** Looks for a new bill that may be there already. Answers whether it is still to be sent. */
  async function lookForTwin({ header, changes }: { header: H; changes: LineChanges }) {
    try {
      const bills = await withLoading(t('loading', '加载中'), async () => (await kind.recent?.(header)) ?? [])
      const twin = bills.length ? await askForTwin(bills) : 'none'
      if (!twin) return false
      unansweredSave.forget(key())
      if (twin === 'none') return true
      forgetScans(changes)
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

  /** What a refusal was about: the copy of a save that was done, a colleague who was faster, or the changes themselves. */
  async function lookInto(changes: LineChanges): Promise<'saved' | 'colleague' | 'refused'> {
    if (!bill.id) return 'refused'
    try {
      const [header, lines] = await Promise.all([kind.fetchHeader(bill.id), kind.fetchLines(bill.id, 0)])
      if (isThere(changes, bill.savedQty, lines.totalQty, header)) return 'saved'
      return header.modifiedTime === bill.header.modifiedTime ? 'refused' : 'colleague'
    } catch (error) {
      console.error(error)
      return 'refused'
    }
  }

  /** The bill as the colleague has left it. Answers whether the goods can be put on top of that. */
  async function takeOver(changes: LineChanges) {
    const hasOwnHeader = bill.isModify
    if (!(await bill.loadData())) return false
    const who = String(bill.header.modifiedBy || t('colleague', '同事'))
    if (isAddition(changes) && !hasOwnHeader && bill.isModifiable) {
      if (kind.merge) holdGoods(bill, changes.add ?? [])
      return true
    }
    // Nothing of the user's is lost, and the page says whose bill it is.
    if (!hasOwnHeader && isAddition(changes) && !changes.add?.length) return false
    await dialogs.alert({ title: t('Tips', '提示'), content: t('changedByColleague', '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。', who) })
    return false
  }

  async function send(changes: LineChanges, triesLeft: number): Promise<boolean> {
    let failure: unknown
    const isSaved = await withLoading(t('isSaving', '保存中'), async () => {
      try {
        const { id } = await kind.save(bill.header, changes, bill.lines.filter((line) => line.rowStatus !== 'del'))
        forgetScans(changes)
        await took(id)
        return true
      } catch (error) {
        failure = error
        return false
      }
    })
    if (isSaved) return true
    if (isUnanswered(failure)) {
      showError(failure)
      return unanswered(changes)
    }
    const reason = await withLoading(t('isSaving', '保存中'), () => lookInto(changes))
    if (reason === 'saved') {
      forgetScans(changes)
      await took(bill.id)
      return true
    }
    if (reason === 'colleague' && triesLeft) {
      if (!(await takeOver(changes))) return false
      // Where there was only a bill to be taken on, the colleague has done it.
      return (!changes.add?.length && !bill.isModified) || send(changes, triesLeft - 1)
    }
    showError(failure)
    return (await wantsAnotherTry(changes)) && saveData(changes)
  }

  async function unanswered(changes: LineChanges) {
    unansweredSave.keep(key(), { header: { ...bill.header }, changes, savedQty: bill.savedQty })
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

  async function saveData(changes: LineChanges = {}): Promise<boolean> {
    const last = unansweredSave.of<H>(key())
    if (last && bill.id) return lookAgain(changes)
    if (last && !(await lookForTwin(last))) return false
    return send(changes, tries)
  }

  return { saveData, settle }
}
