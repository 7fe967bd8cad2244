import type { Ref } from 'vue'
import { GET_SYSTEM_PARAM, showError, type useRights } from '@/api'
import { tellFailure } from '@/components'
import { withLoading } from '@/platform'
import { kept } from '@/store'
import type { Bill, BillHeader } from '../kind'
import type { LineChanges } from '../../lines/line'
import { followOtherPages } from '../saving/otherPages'
import type { useSaving } from '../saving/useSaving'
import { nameDraft } from '../nameDraft'
import { fetchBill, showFetched, type UserWork } from './fetchedBill'

/** The parts of the bill's page that loading needs. */
interface BillPage<H extends BillHeader> extends UserWork<H> {
  rights: Pick<ReturnType<typeof useRights>, 'load'>
  failure: Readonly<Ref<unknown>>
  saving: ReturnType<typeof useSaving<H>>
}

/**
 * Loads a bill and its settings, and loads them again after a change by its user, a colleague or another page. What was
 * typed before a reload of the page is taken up: a new bill or a short one is shown as it was, without loading it, while
 * the changes of a long one are put back once it is loaded.
 */
export function useLoading<H extends BillHeader>(
  bill: Bill<H>,
  { rights, failure, seen, unsavedChanges, saving }: BillPage<H>,
) {
  const { kind, t } = bill

  /** Changes that are taken up may have been sent before, so the user is told if their save has had no answer. */
  function tellTaken(isTaken: boolean) {
    if (isTaken) saving.tellOpen()
    return isTaken
  }
  const isTakenUp = tellTaken(unsavedChanges.takeOwn())
  /** The page shows a saved bill as it was before a reload, so the next load doesn't fetch it. */
  let isRestored = isTakenUp && !!bill.id
  /** What another window has left on a new bill is offered here, because a new bill is never loaded. */
  let offer: Promise<unknown> | undefined
  if (!bill.id) {
    bill.isTakenUp = isTakenUp
    nameDraft(bill)
    offer = unsavedChanges.resume().then(tellTaken)
  }

  async function getSystemParams() {
    void rights.load()
    const { ouOf, batchesOf = ouOf } = kind.parameters
    const isKnown = await bill.parameters.load(ouOf(bill.header) || undefined, batchesOf(bill.header) || undefined)
    bill.failed = !isKnown
    return isKnown
  }

  async function load() {
    if (!bill.version && tellTaken(await unsavedChanges.resume())) isRestored = true
    if (isRestored) {
      isRestored = false
      // Changes from before a reload were put back before the page watched `version`: raise it, so that the page shows them.
      bill.version++
      seen.show(unsavedChanges.baseBill())
      return getSystemParams()
    }
    // Requested early, since the bill nearly always belongs to the user's organisation.
    if (!bill.parameters.ready) GET_SYSTEM_PARAM({ ouId: Number(kept.ouId.get()) }).catch(() => {})
    try {
      const fetchedBill = await (bill.version
        ? withLoading(t('loading', '加载中'), () => fetchBill(bill))
        : fetchBill(bill))
      showFetched(bill, fetchedBill, { seen, unsavedChanges })
      // Before anything is awaited, because the search needs the bill as it was loaded, without what is typed next.
      saving.lookForEarlier()
      await getSystemParams()
      if (unsavedChanges.isWaiting()) await rights.load()
      if (!bill.failed) tellTaken(await unsavedChanges.putBackLeft())
      return true
    } catch (error) {
      if (bill.version) showError(error)
      else tellFailure((bill.failed = error))
      return false
    }
  }

  let lastLoad: Promise<boolean> | undefined
  const loadData = () => (lastLoad = load())

  async function loadOwn(changes?: LineChanges | 'all', isHeaders?: boolean) {
    const read = changes === 'all' ? seen.show : seen.saving(changes, isHeaders)
    const hasCome = await loadData()
    if (hasCome) read()
    return hasCome
  }

  async function atRest() {
    let awaitedLoad: typeof lastLoad
    while (awaitedLoad !== lastLoad || saving.running()) {
      awaitedLoad = lastLoad
      await Promise.allSettled([lastLoad, saving.running()])
      // A save that follows at once belongs to this one, such as that of the header after the lines.
      await new Promise((done) => setTimeout(done))
    }
  }

  followOtherPages(bill, async () => {
    await atRest()
    const putBack = unsavedChanges.take()
    if (!(await loadData())) return false
    await putBack()
    return true
  })

  // Rights that couldn't be loaded are no reason to load the bill again, so `bill.failed` would be too strict here.
  const isComplete = () => bill.isThere && bill.parameters.ready && !failure.value

  return {
    getSystemParams,
    loadData,
    loadOwn,
    atRest,
    async isReady() {
      // After a reload the bill may still be loading.
      if (!isComplete()) await lastLoad
      return isComplete() || ((await loadData()) && isComplete())
    },
    async isFresh() {
      await offer
      return !bill.isModify
    },
  }
}
