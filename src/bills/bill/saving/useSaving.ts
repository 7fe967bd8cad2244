import { nextTick } from 'vue'
import { ServerError, showError } from '@/api'
import { isRefusal, mayBeDone, refreshSet, sentencesOf, useAttempt } from '@/changes'
import { patch } from '@/common'
import { dialogs, events, toast, withLoading, type usePage } from '@/platform'
import { forgetTags } from '@/localdb'
import { clearCurrentCachedData, gatherScans, unsavedScans } from '../../goods/scanCache'
import { wantsAnotherTry } from '../../goods/wantsAnotherTry'
import type { UnansweredSave } from '../../questions/keys'
import type { Bill, BillHeader } from '../kind'
import type { LineChanges } from '../../lines/line'
import { addUnsaved } from '../../lines/addUnsaved'
import { reloadChanged } from '../../review/reloadChanged'
import { showFetched, type FetchedBill, type UserWork } from '../loading/fetchedBill'
import { isWithMaker } from '../../review/status'
import { lookForSave } from './lookForSave'
import { piecesBefore, isAddition, isOutdated } from './onBill'
import { tellScansRefused, tellUnanswered } from './questions'
import { follow, states, type Event, type Work } from './states'

/** How often added goods are sent again after a colleague's changes before the user is told. */
const tries = 3

/** One save, and its progress through the states. */
export interface Save<H> {
  changes: LineChanges
  triesLeft: number
  /** This save was sent: the search is for this one, not for an earlier one. */
  isOut?: boolean
  /** There is no new save: the bill has been loaded, and an earlier save is looked for on it. */
  isLoad?: boolean
  failure?: unknown
  isRefused?: boolean
  /** The bill as it was when the save was searched for. `isGone`: the service no longer has it. */
  now?: FetchedBill<H>
  isGone?: boolean
  /** The unique codes of this save that the bill has. */
  codes?: string[]
  othersFollow?: boolean
}

/** The parts of the bill's page that its saves need. */
interface BillPage<H extends BillHeader> extends UserWork<H> {
  page: ReturnType<typeof usePage>
}

/** Saves a bill by doing the work of its `states`. A save is noted before it is sent, and never simply sent again. */
export function useSaving<H extends BillHeader>(bill: Bill<H>, { page, seen, unsavedChanges }: BillPage<H>) {
  const { t, kind } = bill
  const key = () => gatherScans(bill)
  // The attempt outlives the user's sign-in, as do the scans that were sent with it, or these would be sent again.
  // All new bills of a kind share this name, so a user who begins a new bill after a lost save is asked whether it is
  // the same bill.
  const name = () => `bill:${kind.pageKey}-${bill.id}`
  const attempt = useAttempt<UnansweredSave<H>>({ name, outlivesSignIn: true, t })
  /** Counts what was saved as read, however its user hears of it. */
  let countAsRead = () => {}

  /**
   * Says that a save has no answer yet. Otherwise, after a reload or an unanswered dialog, the typed changes would seem
   * never to have been sent.
   */
  const tellOpen = () =>
    void (attempt.last() && toast(t('saveUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时会先核对。')))
  /** A colleague has sent or audited the bill meanwhile. */
  const isClosed = (header: H) =>
    Number(kind.statusOf(header)) !== Number(bill.status) && !isWithMaker(Number(kind.statusOf(header)))

  async function show(fetchedBill: FetchedBill<H>) {
    showFetched(bill, fetchedBill, { seen, unsavedChanges })
    await bill.getSystemParams()
    return true
  }

  async function send(save: Save<H>): Promise<Event<'onItsWay'>> {
    const { changes } = save
    patch(save, { isOut: false, failure: undefined, now: undefined })
    if (await isOutdated(bill, changes)) return 'colleagueWasFaster'
    const had = await piecesBefore(bill, changes)
    // From here on the outcome is unknown until there is an answer.
    save.isOut = true
    const scans = changes.areScans && { scans: unsavedScans(key()), scannedFor: key() }
    await attempt.noteDown({ header: { ...bill.header }, changes, had, draft: bill.draft, ...scans })
    countAsRead = seen.saving(changes)
    const lines = bill.lines.filter((line) => line.rowStatus !== 'del')
    const saved = await kind.save(bill.header, changes, lines)
    const id = bill.id || Number(typeof saved === 'object' ? saved?.id : saved)
    // A new bill saved without an id is searched for, as if the save had got no answer.
    if (!id) throw new TypeError('saved without an id')
    await savedAs(id, changes)
    countAsRead()
    return 'done'
  }

  /** The bill is saved under this id: what was sent is not sent again, even if the bill can't be loaded now. */
  async function savedAs(id: number, { areScans, tags }: LineChanges, fetchedBill?: FetchedBill<H>) {
    attempt.forget()
    if (areScans) clearCurrentCachedData(key())
    if (tags) void forgetTags({ billCode: bill.header.billCode! }, tags).catch(showError)
    if (id !== bill.id) page.rename({ id })
    bill.id = bill.header.id = id
    // The scans for the new bill are stored under its number from now on.
    gatherScans(bill)
    bill.lines = bill.lines.filter((line) => line.rowStatus !== 'del')
    for (const line of bill.lines) delete line.rowStatus
    const unchanged = { isModify: false, isDtlModify: false, delUniqueIdData: [], savedQty: NaN }
    patch(bill, unchanged, { version: bill.version + 1 })
    await reloadChanged(bill, () => (fetchedBill ? show(fetchedBill) : bill.loadData()))
  }

  const { lookForTwin, lookOnBill } = lookForSave(bill, {
    attempt,
    unsavedChanges,
    savedAs,
    countAsRead: () => countAsRead(),
    readAll: () => seen.show(),
    isClosed,
    tellOpen,
    async closeEntry() {
      const { top } = page.stack
      if (!top || top.address === page.address()) return
      page.stack.end(top)
      // The page stores its entries as it closes.
      await nextTick()
    },
  })

  const work: Work<Save<H>> = {
    async onItsWay(save) {
      const happened = await withLoading(t('isSaving', '保存中'), () =>
        send(save).catch((error: unknown) => {
          const isRefused = !mayBeDone(error)
          patch(save, { failure: error, isRefused, isGone: !save.isOut && isRefusal(error) })
          return !save.isOut ? 'notSent' : isRefused ? 'refusal' : 'noAnswer'
        }),
      )
      if (save.failure && !save.isRefused) showError(save.failure)
      return happened
    },

    async lookedFor(save) {
      const { isOut, isRefused } = save
      if (isOut && !isRefused) refreshSet()
      try {
        if (bill.id) return await lookOnBill(save)
        if (!isOut) return await lookForTwin(save)
      } catch (error) {
        save.isGone = isRefused && isRefusal(error)
        if (!isRefused) showError(error)
      }
      if (isRefused) attempt.forget()
      else if (isOut) await tellUnanswered(bill)
      return isRefused ? 'isMissing' : 'nobodyKnows'
    },

    async refused(save) {
      const { changes, failure, isLoad, isRefused, isGone, now, codes = [] } = save
      const { add = [], areScans } = changes
      const areScansRefused = isRefused && areScans && failure instanceof ServerError
      if (areScansRefused) tellScansRefused(bill, changes, failure.message, codes)
      else if (isRefused) showError(failure)
      else if (!isLoad || !attempt.last()) toast(t('notSavedAfterAll', '刚才的修改没有保存，请重新操作'))
      if (attempt.last()) return 'mayStillCome'
      if (areScansRefused && codes.length) {
        save.othersFollow = true
        return 'othersFollow'
      }
      // A bill that its service no longer knows is closed.
      if (isGone) bill.failed = failure
      else if (isRefused && now && isClosed(now.header)) await reloadChanged(bill, () => show(now))
      else if (add.length && !areScans && page.isShown.value && (await wantsAnotherTry(t))) {
        save.triesLeft = tries
        return 'anotherTry'
      }
      return 'isSaid'
    },

    async overtaken({ changes, now }) {
      const hasOwnHeader = bill.isModify
      const putBack = unsavedChanges.take()
      if (!(await (now ? show(now) : bill.loadData()))) return 'mustBeChecked'
      const isOnTop = isAddition(changes, bill)
      if (isOnTop && !hasOwnHeader && bill.isModifiable) {
        if (kind.savedWhole) addUnsaved(bill, changes.add ?? [])
        // If the bill only had to be taken on, the colleague has done that already.
        return changes.add?.length || bill.isModified ? 'goesOnTop' : 'nothingLeft'
      }
      const colleague = String(bill.header.modifiedBy || t('colleague', '同事'))
      const news = sentencesOf(seen.news(), t)
      const isThere = await putBack()
      // The user has lost nothing, and the page shows whose bill it is: no message is needed.
      if (!hasOwnHeader && isOnTop && !changes.add?.length) return 'mustBeChecked'
      const message = isThere
        ? t('changedByColleague', '{0} 刚刚修改了这张单据。您的修改还在，请核对后再保存。', colleague)
        : t('changedUnderneath', '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。', colleague)
      await dialogs.alert({ title: t('Tips', '提示'), content: [message, ...news].join('\n') })
      return 'mustBeChecked'
    },
  }

  let running: Promise<string> | undefined
  async function run(save: Save<H>) {
    const from = attempt.last() ? states.unanswered : states.idle
    running = follow(work, from.save, save).finally(() => (running = undefined))
    return (await running) === 'saved'
  }

  return {
    tellOpen,
    async saveData(changes: LineChanges = {}) {
      const save: Save<H> = { changes, triesLeft: tries }
      const isSaved = await run(save)
      if (save.othersFollow) events.emit('withoutCodes', save.codes ?? [])
      return isSaved
    },
    /** The save that is on its way. */
    running: () => running,
    /** Called when the bill has been loaded. If an earlier save has had no answer, it is looked for on the bill. */
    lookForEarlier: () =>
      void (bill.id && !running && attempt.last() && run({ changes: {}, triesLeft: 0, isLoad: true })),
  }
}
