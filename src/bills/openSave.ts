import { nextTick } from 'vue'
import { showError } from '@/api'
import { longestWork, refreshSet, useAttempt } from '@/changes'
import { serverTime } from '@/common'
import { dialogs, events, toast, withLoading, type usePage } from '@/platform'
import { askWhetherSaved } from './askWhetherSaved'
import { became } from './became'
import { fateOf } from './fate'
import { cachedDataKey, clearCurrentCachedData } from './goods/scanCache'
import type { UnansweredSave } from './keys'
import type { Bill, BillHeader, RecentBill } from './kind'
import type { LineChanges } from './line'
import { holdGoods } from './lines/holdGoods'
import type { typedOnBill } from './typedOnBill'

/** Shows the bills that a lost save may have become; answers nothing when the user goes back. */
const askForTwin = (bill: Pick<Bill, 'recent'>, bills: RecentBill[]) =>
  new Promise<RecentBill | 'none' | undefined>((resolve) => {
    const choose = (choice?: RecentBill | 'none') => {
      bill.recent = undefined
      resolve(choice)
    }
    bill.recent = { bills, choose }
  })

/**
 * A save that nobody has answered: it may have been done all the same, so it is looked for before anything else goes out. A
 * saved bill is loaded anew and its own goods are looked for, and a new one among the bills since then.
 */
export function openSave<H extends BillHeader>(
  bill: Bill<H>,
  page: ReturnType<typeof usePage>,
  typing: ReturnType<typeof typedOnBill<H>>,
) {
  const { t, kind } = bill
  const key = () => cachedDataKey(bill)
  // It outlives the user's sign-in, as the scans do that it has sent: else these would be sent again.
  const attempt = useAttempt<UnansweredSave<H>>({ name: () => `bill:${key()}`, outlivesSignIn: true, t })

  const tellReloaded = () => toast(t('billReloaded', '已重新载入单据，没有保存的修改还在，请核对后继续'))
  const tellMissing = () => toast(t('notSavedAfterAll', '刚才的修改没有保存，请重新操作'))

  /** Else what was typed would pass for never sent, after a reload or a question that nobody has answered. */
  const tellOpen = () =>
    void (attempt.last() && toast(t('saveUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时会先核对。')))

  let isLooking = false

  /** Whether the loaded bill has what was sent: "open" until the user has said it, nothing where nobody can tell. */
  async function isOnBill(last: UnansweredSave<H>) {
    let found = fateOf(last, bill, kind)
    while (found.growth.some(({ now }) => now === undefined) && bill.lines.length < bill.totalCount) {
      const loaded = bill.lines.length
      await bill.loadDtlData()
      if (bill.lines.length === loaded) break
      found = fateOf(last, bill, kind)
    }
    if (found.fate !== 'unclear') return found.fate
    if (!found.growth.length || !(last.changes.areScans || last.changes.add?.length)) return undefined
    const answer = await askWhetherSaved(bill, last.changes, found.growth)
    if (answer !== 'open') attempt.forget()
    return answer
  }

  /**
   * The bill has been loaded: what became of the save that nobody answered? `now` is what the user wants to save: answers
   * "saved" if all of it is on the bill, and "missing" if nothing that was sent is; else the user has been told.
   */
  async function settle(now?: { header?: H; changes: LineChanges }): Promise<'saved' | 'missing' | undefined> {
    const noted = bill.id && !isLooking ? attempt.last() : undefined
    if (!noted) return undefined
    const last = noted.note
    isLooking = true
    const found = await isOnBill(last)
      .catch((error: unknown) => {
        showError(error)
        return 'open' as const
      })
      .finally(() => (isLooking = false))
    if (found === 'open') {
      tellOpen()
      return undefined
    }
    const isSaved = found === 'saved'
    const isMissing = found === 'missing'
    // Scans are still in hand, and looked for once more before they go out again.
    const mayCome = isMissing && last.changes.areScans && serverTime().getTime() - noted.at < longestWork
    if (!mayCome) attempt.forget()
    if (isMissing) {
      // What a bill holds until it is saved whole is nowhere else.
      if (kind.merge) holdGoods(bill, last.changes.add ?? [])
      if (!now && !mayCome) tellMissing()
      return 'missing'
    }
    // What was changed since then is gone with the old bill.
    const isAsSent = (one: unknown, sent: unknown) => JSON.stringify(one) === JSON.stringify(sent)
    const isAll =
      isSaved && (!now || (isAsSent(now.changes, last.changes) && (!now.header || isAsSent(now.header, last.header))))
    if (isSaved) {
      if (last.changes.areScans) clearCurrentCachedData(key())
      if (last.scans && !(now && isAll)) events.emit('scansSaved', key(), last.scans)
      refreshSet()
    }
    if (isAll) toast(t('savedAfterAll', '刚才的修改已经保存'))
    else tellReloaded()
    return isAll ? 'saved' : undefined
  }

  /** Loads the bill to see whether these changes are on it. Nothing when it can't be loaded. */
  async function lookAgain(changes: LineChanges) {
    const now = { header: bill.isModify ? { ...bill.header } : undefined, changes }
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
      // What was chosen since is not on it: goods would go where the last bill went.
      const putBack = typing.take()
      await became(bill, page, twin.id, changes)
      putBack(changes)
      if (!bill.failed) tellReloaded()
    } catch (error) {
      showError(error)
    }
    return false
  }

  return {
    attempt,
    settle,

    /** What became of an earlier save: whether these changes are still to be sent, are saved by now, or wait for the user. */
    async ofEarlier(changes: LineChanges): Promise<'toSend' | 'saved' | 'waits'> {
      const last = attempt.last()
      if (!last) return 'toSend'
      if (!bill.id) return (await lookForTwin(last.note, last.at)) ? 'toSend' : 'waits'
      const found = await lookAgain(changes)
      if (found?.outcome !== 'missing') return found?.outcome ?? 'waits'
      if (changes.areScans) return 'toSend'
      tellMissing()
      return 'waits'
    },

    /** These changes have just gone out, and no answer came. Answers whether they are saved. */
    async unanswered(changes: LineChanges) {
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
    },

    tellOpen,
  }
}
