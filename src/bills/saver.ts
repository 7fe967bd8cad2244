import { nextTick } from 'vue'
import { showError } from '@/api'
import { isOpen, refreshSet, sentencesOf, useAttempt } from '@/changes'
import { serverTime } from '@/common'
import { dialogs, events, toast, withLoading, type usePage } from '@/platform'
import { askWhetherSaved } from './askWhetherSaved'
import type { readBill } from './readBill'
import { codesBefore, fateOf, goodsOf, hadBefore } from './fate'
import type { Bill, BillHeader, RecentBill } from './kind'
import type { UnansweredSave } from './keys'
import type { LineChanges } from './line'
import { isOld, lookInto, withGoods } from './refusal'
import { reloadChanged } from './reloadChanged'
import { clearCurrentCachedData, unsavedScans } from './goods/scanCache'
import { wantsAnotherTry } from './goods/wantsAnotherTry'
import { holdGoods } from './lines/holdGoods'
import type { typedOnBill } from './typedOnBill'

/** Under which the scan page keeps a bill's unsaved scans. */
export const cachedDataKey = ({ kind, id }: Pick<Bill, 'id'> & { kind: { pageKey: string } }) => `${kind.pageKey}-${id}`

/** At most goods that come on top of what a bill has, whatever that is. On a grid one types what it shall have of them: a colleague may have typed the same. */
const isAddition = (
  { add = [], upd, del, uniqueDel, way }: LineChanges,
  { lines, totalCount }: Pick<Bill, 'lines' | 'totalCount'>,
) =>
  ![upd, del, uniqueDel].some((rows) => rows?.length) &&
  (way !== 'grid' ||
    (lines.length >= totalCount && !add.some(({ skuId }) => lines.some((line) => line.skuId === skuId))))

/** How often goods are put on top of a colleague's changes before the user hears of it. */
const tries = 3

/** A save that went out less than this (ms) ago may still be at work. */
const longestWait = 120_000

/** Shows the bills that a lost save may have become; answers nothing when the user goes back. */
const askForTwin = (bill: Pick<Bill, 'recent'>, bills: RecentBill[]) =>
  new Promise<RecentBill | 'none' | undefined>((resolve) => {
    const choose = (choice?: RecentBill | 'none') => {
      bill.recent = undefined
      resolve(choice)
    }
    bill.recent = { bills, choose }
  })

/** The bill is saved under this id: what was sent is not sent again, even if the bill can't be loaded now. */
async function became<H extends BillHeader>(bill: Bill<H>, page: ReturnType<typeof usePage>, id: number) {
  if (id !== bill.id) page.rename({ id })
  bill.id = bill.header.id = id
  bill.lines = bill.lines.filter((line) => line.rowStatus !== 'del')
  for (const line of bill.lines) delete line.rowStatus
  Object.assign(bill, {
    isModify: false,
    isDtlModify: false,
    delUniqueIdData: [],
    savedQty: NaN,
    version: bill.version + 1,
  })
  await reloadChanged(bill)
}

/**
 * Sends a bill. Each save is noted before it goes out: without an answer, or when the page is reloaded meanwhile, the
 * bill may have been saved all the same, so it is never simply sent again. A saved one is loaded anew and its own goods
 * are looked for, and a new one among the bills since then. A refusal is looked into as well: a browser sends a request again
 * when its connection breaks, and then only the copy is refused.
 */
export function saver<H extends BillHeader>(
  bill: Bill<H>,
  page: ReturnType<typeof usePage>,
  reading: ReturnType<typeof readBill<H>>,
  typing: ReturnType<typeof typedOnBill<H>>,
) {
  const { t, kind } = bill
  const key = () => cachedDataKey(bill)
  // It outlives the user's sign-in, as the scans do that it has sent: else these would be sent again.
  const attempt = useAttempt<UnansweredSave<H>>({ name: () => `bill:${key()}`, outlivesSignIn: true, t })

  const tellReloaded = () => toast(t('billReloaded', '已重新载入单据，没有保存的修改还在，请核对后继续'))
  const tellMissing = () => toast(t('notSavedAfterAll', '刚才的修改没有保存，请重新操作'))
  const forgetScans = ({ areScans }: LineChanges) => areScans && clearCurrentCachedData(key())

  let isLooking = false

  /** Whether the loaded bill has what was sent. Nothing where neither its lines nor the user can tell. */
  async function isOnBill(last: UnansweredSave<H>) {
    let found = fateOf(last, bill, kind)
    while (found.growth.some(({ now }) => now === undefined) && bill.lines.length < bill.totalCount) {
      const loaded = bill.lines.length
      await bill.loadDtlData()
      if (bill.lines.length === loaded) break
      found = fateOf(last, bill, kind)
    }
    if (found.fate !== 'unclear') return found.fate === 'saved'
    if (!found.growth.length || !(last.changes.areScans || last.changes.add?.length)) return undefined
    const isSaved = await askWhetherSaved(bill, last.changes, found.growth)
    if (isSaved !== undefined) attempt.forget()
    return isSaved
  }

  /**
   * The bill has been loaded: what became of the save that nobody answered? `now` is what the user wants to save: answers
   * "saved" if all of it is on the bill, and "missing" if nothing that was sent is; else he has been told.
   */
  async function settle(now?: { header: H; changes: LineChanges }): Promise<'saved' | 'missing' | undefined> {
    const noted = bill.id && !isLooking ? attempt.last() : undefined
    if (!noted) return undefined
    const last = noted.note
    isLooking = true
    const isSaved = await isOnBill(last)
      .catch(showError)
      .finally(() => (isLooking = false))
    // Scans are still in hand, and looked for once more before they go out again.
    const mayCome = isSaved === false && last.changes.areScans && serverTime().getTime() - noted.at < longestWait
    if (!mayCome) attempt.forget()
    if (isSaved === false) {
      // What a bill holds until it is saved whole is nowhere else.
      if (kind.merge) holdGoods(bill, last.changes.add ?? [])
      if (!now && !mayCome) tellMissing()
      return 'missing'
    }
    // What was changed since then is gone with the old bill.
    const isAll =
      !!isSaved && (!now || JSON.stringify([now.header, now.changes]) === JSON.stringify([last.header, last.changes]))
    if (isSaved) {
      forgetScans(last.changes)
      if (last.scans && !(now && isAll)) events.emit('scansSaved', key(), last.scans)
      refreshSet()
    }
    if (isAll) toast(t('savedAfterAll', '刚才的修改已经保存'))
    else tellReloaded()
    return isAll ? 'saved' : undefined
  }

  /** Loads the bill to see whether these changes are on it. Nothing when it can't be loaded. */
  async function lookAgain(changes: LineChanges) {
    const now = { header: { ...bill.header }, changes }
    const sent = attempt.last()?.note.changes
    const putBack = typing.take()
    isLooking = true
    const isLoaded = await bill.loadData().finally(() => (isLooking = false))
    if (!isLoaded) return undefined
    const outcome = await settle(now)
    if (outcome !== 'saved') putBack(sent)
    return { outcome }
  }

  /** Looks for a new bill that may be there already. Answers whether it is still to be sent. */
  async function lookForTwin({ header, changes }: UnansweredSave<H>, at: number) {
    // Midnight may have passed, or the device slept until the morning.
    const since = new Date(at)
    since.setHours(0, 0, 0, 0)
    try {
      const bills = await withLoading(t('loading', '加载中'), async () => (await kind.recent?.(header, since)) ?? [])
      const twin = bills.length ? await askForTwin(bill, bills) : 'none'
      if (!twin) return false
      attempt.forget()
      if (twin === 'none') return true
      forgetScans(changes)
      // What was chosen since is not on it: goods would go where the last bill went.
      const putBack = typing.take()
      await became(bill, page, twin.id)
      putBack(changes)
      if (!bill.failed) tellReloaded()
    } catch (error) {
      showError(error)
    }
    return false
  }

  /** The bill as the colleague has left it. Answers whether the goods can be put on top of that. */
  async function takeOver(changes: LineChanges) {
    const hasOwnHeader = bill.isModify
    const putBack = typing.take()
    if (!(await bill.loadData())) return false
    const isOnTop = isAddition(changes, bill)
    if (isOnTop && !hasOwnHeader && bill.isModifiable) {
      if (kind.merge) holdGoods(bill, changes.add ?? [])
      return true
    }
    const who = String(bill.header.modifiedBy || t('colleague', '同事'))
    const news = sentencesOf(reading.news(), t)
    const isThere = putBack()
    // Nothing of the user's is lost, and the page says whose bill it is.
    if (!hasOwnHeader && isOnTop && !changes.add?.length) return false
    const told = isThere
      ? t('changedByColleague', '{0} 刚刚修改了这张单据。您的修改还在，请核对后再保存。', who)
      : t('changedUnderneath', '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。', who)
    await dialogs.alert({ title: t('Tips', '提示'), content: [told, ...news].join('\n') })
    return false
  }

  async function send(changes: LineChanges, triesLeft: number): Promise<boolean> {
    const name = key()
    let before: Pick<UnansweredSave, 'had' | 'hadCodes'> = { had: {} }
    /** What he has saved he has read, however he hears of it. */
    let read = () => {}
    let failure: unknown
    const result = await withLoading(t('isSaving', '保存中'), async () => {
      try {
        if (await isOld(bill, changes)) return 'overtaken'
        const lines = bill.id ? await withGoods(bill, bill.lines, goodsOf(changes, kind.qtyKey), bill.totalCount) : []
        before = {
          had: hadBefore({ lines, savedQty: bill.savedQty, kind }, changes),
          hadCodes: codesBefore(lines, changes, kind.codesKey),
        }
        // From here on nobody knows, until there is an answer.
        await attempt.hold({
          header: { ...bill.header },
          changes,
          ...before,
          scans: changes.areScans ? unsavedScans(name) : undefined,
        })
        read = reading.saving(changes)
        const { id } = await kind.save(
          bill.header,
          changes,
          bill.lines.filter((line) => line.rowStatus !== 'del'),
        )
        attempt.forget()
        forgetScans(changes)
        await became(bill, page, id)
        read()
        return 'saved'
      } catch (error) {
        failure = error
        return 'failed'
      }
    })
    if (result === 'saved') return true
    if (result === 'overtaken') return (await takeOver(changes)) && send(changes, triesLeft)
    if (isOpen(failure)) {
      showError(failure)
      const isSaved = await unanswered(changes)
      if (isSaved) read()
      return isSaved
    }
    attempt.forget()
    const reason = await lookInto(bill, changes, before)
    if (reason === 'saved') {
      forgetScans(changes)
      await became(bill, page, bill.id)
      read()
      return true
    }
    if (reason === 'colleague' && triesLeft) {
      if (!(await takeOver(changes))) return false
      // Where there was only a bill to be taken on, the colleague has done it.
      return (!changes.add?.length && !bill.isModified) || send(changes, triesLeft - 1)
    }
    showError(failure)
    // What it offered before, it no longer takes.
    if (reason === 'gone') bill.failed = failure
    if (reason === 'closed') await reloadChanged(bill)
    if (reason === 'gone' || reason === 'closed') return false
    const isLost = !!changes.add?.length && !changes.areScans && page.shown.value
    return isLost && (await wantsAnotherTry(t)) && saveData(changes)
  }

  async function unanswered(changes: LineChanges) {
    refreshSet()
    const found = bill.id ? await lookAgain(changes) : undefined
    if (found?.outcome === 'missing') tellMissing()
    if (found) return found.outcome === 'saved'
    await nextTick()
    await dialogs.alert({
      title: t('Tips', '提示'),
      content: bill.id
        ? t('saveUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时会先核对。')
        : t('newBillUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时，请先核对今天的单据。'),
    })
    return false
  }

  async function saveData(changes: LineChanges = {}): Promise<boolean> {
    const last = attempt.last()
    if (last && !bill.id && !(await lookForTwin(last.note, last.at))) return false
    if (last && bill.id) {
      const found = await lookAgain(changes)
      if (found?.outcome !== 'missing') return found?.outcome === 'saved'
      if (!changes.areScans) {
        tellMissing()
        return false
      }
    }
    return send(changes, tries)
  }

  /** After a reload he would take what was typed for never sent. */
  const tellOpen = () =>
    attempt.last() && toast(t('saveUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时会先核对。'))

  return { saveData, settle, tellOpen }
}
