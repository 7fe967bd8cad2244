import { mayStillArrive, refreshSet, type useAttempt } from '@/changes'
import { isSameJson, patch } from '@/common'
import { events, toast, withLoading } from '@/platform'
import { kept } from '@/store'
import { clearCurrentCachedData, gatherScans, scanNamesOf } from '../../goods/scanCache'
import type { UnansweredSave } from '../../questions/keys'
import type { Bill, BillHeader } from '../kind'
import type { LineChanges } from '../../lines/line'
import { addUnsaved } from '../../lines/addUnsaved'
import { findOnBill } from './onBill'
import { fetchBill, type FetchedBill } from '../loading/fetchedBill'
import { madeSince } from '../recentDays'
import type { useOwnChanges } from './ownChanges'
import { askForTwin, askWhetherSaved } from './questions'
import type { Event } from './states'
import type { Save } from './useSaving'

/** The parts of saving that are needed to look for a save. */
interface Saving<H extends BillHeader> {
  attempt: ReturnType<typeof useAttempt<UnansweredSave<H>>>
  unsavedChanges: ReturnType<typeof useOwnChanges<H>>
  savedAs: (id: number, sent: LineChanges, now?: FetchedBill<H>) => Promise<void>
  /** Counts what was saved as read by the user. */
  countAsRead: () => void
  /** Counts the whole bill as read. */
  readAll: () => void
  isClosed: (header: H) => boolean
  tellOpen: () => void
  /** Closes the page above the bill on which goods are entered for it. */
  closeEntry: () => Promise<void>
}

/** The state `lookedFor`: whether a save that had no answer, or was refused, is on its bill all the same. */
export function lookForSave<H extends BillHeader>(bill: Bill<H>, saving: Saving<H>) {
  const { t, kind } = bill
  const { attempt, unsavedChanges, savedAs, countAsRead, readAll, isClosed, tellOpen, closeEntry } = saving
  const key = () => gatherScans(bill)
  const tellSaved = () => toast(t('savedAfterAll', '刚才的修改已经保存'))
  const tellReloaded = () => toast(t('billReloaded', '已重新载入单据，没有保存的修改还在，请核对后继续'))

  /** A new bill may exist already, among those made since it was sent. */
  async function lookForTwin(save: Save<H>): Promise<Event<'lookedFor'>> {
    const { note, at } = attempt.last()!
    const { scans, scannedFor = key() } = note
    // From the start of that day: midnight may have passed, or the device slept until the morning.
    const dayStart = new Date(at)
    dayStart.setHours(0, 0, 0, 0)
    const found = await withLoading(
      t('loading', '加载中'),
      async () => (await kind.recent?.(note.header, dayStart)) ?? [],
    )
    const bills = found.filter(madeSince(dayStart))
    const isOthers = !!note.draft && note.draft !== bill.draft
    const twin = bills.length ? await askForTwin(t, bills, isOthers, at) : 'none'
    if (!twin) return 'nobodyKnows'
    attempt.forget()
    if (twin === 'none') return 'earlierIsMissing'
    // Goods entered for the present bill may be another customer's, so the entry page is closed. Scanned ones are
    // offered on the next visit.
    if (isOthers) await closeEntry()
    // Changes made since that save are not on the bill that was found. Keep them, or goods would go to the old place.
    const putBack = unsavedChanges.take()
    // These scans may have been sent for another new bill than this one.
    if (scans) clearCurrentCachedData(scannedFor)
    await savedAs(twin.id, {})
    readAll()
    // The bill that was found already has its goods. This page may hold the same ones again, or those of another bill.
    if (isOthers) {
      toast(t('billShownAnew', '已重新载入单据，请核对后继续'))
      return 'mustBeChecked'
    }
    const isLeft = await putBack(note.changes)
    // An open scan page would send these scans once more.
    if (scans) events.emit('scansSaved', scannedFor, scans)
    if (bill.failed) return 'mustBeChecked'
    const { areScans, way, add = [] } = save.changes
    const areInHand = add.length > 0 && !note.changes.add?.length
    // These lines were made for a bill without a number, and have to be made again.
    if (areInHand && (areScans || way === 'grid') && !isLeft && bill.isModifiable) {
      save.othersFollow = true
      return 'goodsFollow'
    }
    ;(isLeft || areInHand ? tellReloaded : tellSaved)()
    return 'mustBeChecked'
  }

  async function lookOnBill(save: Save<H>): Promise<Event<'lookedFor'>> {
    const { isOut, isLoad, isRefused } = save
    const { note, at } = attempt.last()!
    const { areScans, add } = note.changes
    const searchResult = await withLoading(t('checking', '正在核对'), async () => {
      const { header, lines: items, totalCount, totalQty } = bill
      const now = isLoad ? { header, lines: { items, totalCount, totalQty } } : await fetchBill(bill)
      return { now, ...(await findOnBill(bill, note, now.lines)) }
    })
    const { found, growth, isLikely, now } = searchResult
    patch(save, { now, codes: searchResult.codes })
    // The same user may work on another device.
    const isOwn = !isRefused || !now.header.modifiedBy || now.header.modifiedBy === kept.userName.get()
    // After a refusal the result is doubtful if only the codes, or only the quantities, speak for the save.
    const isDoubtful = isRefused
      ? isOwn && isLikely !== (found === 'saved')
      : found === 'unclear' && (areScans || !!add?.length)
    const answer = growth.length > 0 && isDoubtful ? await askWhetherSaved(t, note.changes, searchResult) : found
    if (answer === 'open') {
      tellOpen()
      return 'nobodyKnows'
    }
    // The request may still arrive, so the attempt is kept: the scans are searched for again before they are resent.
    const mayCome = found === 'missing' && !isRefused && areScans && mayStillArrive(at)
    if (!mayCome) attempt.forget()
    if (isRefused ? isOwn && answer === 'saved' : answer !== 'missing') return showSaved(save, note, answer === 'saved')
    // Unsaved goods of a bill that is saved whole are stored nowhere else until its next save.
    if (isLoad && kind.savedWhole) addUnsaved(bill, add ?? [])
    const isChanged = isRefused && !isClosed(now.header) && now.header.modifiedTime !== bill.header.modifiedTime
    if (isChanged && save.triesLeft-- > 0) return 'colleagueWasFaster'
    return isOut || isLoad || (mayCome && !save.changes.areScans) ? 'isMissing' : 'earlierIsMissing'
  }

  /**
   * Shows the bill after a save; `isSure` says that the changes are on it. What was typed after the save was sent is
   * put back.
   */
  async function showSaved(
    { changes, isOut, isLoad, isRefused, now }: Save<H>,
    { changes: sentChanges, header, scans }: UnansweredSave<H>,
    isSure: boolean,
  ): Promise<Event<'lookedFor'>> {
    const isAsSent = () => isSameJson(changes, sentChanges) && (!bill.isModify || isSameJson(bill.header, header))
    const isAll = isSure && (isLoad || isOut || isAsSent())
    const putBack = isAll ? undefined : unsavedChanges.take()
    if (isLoad) refreshSet()
    else await savedAs(bill.id, sentChanges, now)
    if (sentChanges.areScans) clearCurrentCachedData(key())
    if (scans && (isLoad || !isAll)) for (const name of scanNamesOf(bill)) events.emit('scansSaved', name, scans)
    // The bill must count as read before typed changes are put back.
    if (isSure) countAsRead()
    const isLeft = await putBack?.(sentChanges)
    if (isAll) {
      if (!isRefused) tellSaved()
      return 'isThere'
    }
    // Lines without a `rowStatus` are still waiting on their entry page.
    const areInHand = [...(changes.add ?? []), ...(changes.upd ?? [])].some((line) => !line.rowStatus)
    if (isLeft || areInHand) tellReloaded()
    else if (isSure) tellSaved()
    else toast(t('billShownAnew', '已重新载入单据，请核对后继续'))
    return 'mustBeChecked'
  }

  return { lookForTwin, lookOnBill }
}
