import { computed, type ComputedRef, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { GET_SYSTEM_PARAM, pricesFor, showError, useRights } from '@/api'
import { FLOAT_CALC } from '@/common'
import { requireRecord, tellFailure } from '@/components'
import { storedFamily, toast, usePage, withLoading } from '@/platform'
import { kept, today, useScope } from '@/store'
import { buttonsOf, holderOf, isModifiable, isUnclaimed, totalAmountOf } from '../review/allowedActions'
import { useBillTexts } from '../texts/billTexts'
import { faultOf } from '../review/faultOf'
import type { Bill, BillHeader, BillKind } from './kind'
import type { BillLine, LineChanges } from '../lines/line'
import { asLoaded } from '../lines/asLoaded'
import { linesToBegin } from '../lines/allLines'
import { markLines } from '../lines/markLines'
import { moreLines, mostLines } from '../lines/moreLines'
import { unwatched } from '../lines/unwatched'
import { gatherScans, giveUpScans, scansLeft } from '../goods/scanCache'
import { cachedDataKey } from '../questions/kept'
import { useOwnChanges } from './saving/ownChanges'
import { useSaving, type FetchedBill } from './saving/useSaving'
import { followOtherPages } from './saving/otherPages'
import { useSeenBill } from './saving/seenBill'
import { useParameters } from './useParameters'

/** The `draft` of a window's new bill, for its reload. Earlier versions had one for all new bills, stored as `true`. */
const drafts = storedFamily<string | true>('newBill:', { in: 'session', until: 'signOut' })
const openDrafts = new Set<string>()

/** Names a new bill. After a reload it has the same name, so that what was entered for it on other pages is found. */
function nameDraft(bill: Pick<Bill, 'id' | 'draft'>, pageKey: string) {
  const kind = { pageKey }
  const storedDraft = drafts.of(pageKey)
  const lastDraft = storedDraft.get()
  bill.draft ||= lastDraft === true ? '0' : (lastDraft ?? Math.random().toString(36).slice(2))
  // A draft that was resumed from another window keeps its name from there; a saved bill needs none.
  watch(
    () => (bill.id ? undefined : bill.draft),
    (draft) => storedDraft.set(draft),
    { immediate: true, flush: 'sync' },
  )
  const { draft } = bill
  const isShared = openDrafts.has(draft)
  openDrafts.add(draft)
  onScopeDispose(() => {
    storedDraft.remove()
    if (isShared) return
    openDrafts.delete(draft)
    // By now its scans may belong to a saved bill.
    gatherScans({ kind, id: bill.id, draft })
    // A closed draft is never reopened, and there is only room for the scans of a few bills.
    giveUpScans(cachedDataKey({ kind, id: 0, draft }))
  })
}

/**
 * A bill: its header, lines, parameters and rights, and whether it may be changed. What it does beyond loading and
 * saving comes from the other composables, which take it as their first argument.
 */
export function useBill<H extends BillHeader>(kind: BillKind<H>): Bill<H> {
  const page = usePage()
  const t = useBillTexts(kind.texts)
  const scope = useScope()
  const rights = useRights(kind.pageKey)
  const { can } = rights
  const parameters = useParameters(kind.parameters)

  const failure = shallowRef<unknown>()
  const loadedAmount = ref(0)
  /** A new bill is there at once; a saved one must not be overwritten before it has been seen. */
  const isThere = computed(() => !bill.id || bill.version > 0)

  const bill = reactive({
    kind,
    t,
    can,
    ...pricesFor(rights, kind.prices),
    scope,
    parameters,
    isThere,
    status: computed(() => kind.statusOf(bill.header)),
    isModified: computed(() => bill.isModify || bill.isDtlModify || isUnclaimed(bill)),
    // Some lists open a new bill as -1.
    id: Math.max(page.query.number('id') || 0, 0),
    draft: '',
    header: kind.newHeader(),
    lines: [],
    totalCount: 0,
    totalQty: 0,
    savedQty: 0,
    totals: {},
    delUniqueIdData: [],
    version: 0,
    isModify: false,
    isDtlModify: false,
    isTakenUp: false,
    fault: undefined,
    totalAmount: computed(() => totalAmountOf(bill, loadedAmount.value)),
    failed: computed({
      get: () => failure.value || rights.failed.value,
      set: (failed) => (failure.value = failed),
    }),
    isModifiable: computed(() => isModifiable(bill)),
    heldBy: computed(() => holderOf(bill)),
    buttons: computed(() => buttonsOf(bill)),
    loadedHeader: () => unsavedChanges.baseBill().header,
    loadData,
    async loadOwn(changes?: LineChanges | 'all', isHeaders?: boolean) {
      const read = changes === 'all' ? seen.show : seen.saving(changes, isHeaders)
      const hasCome = await loadData()
      if (hasCome) read()
      return hasCome
    },
    getSystemParams,
    atRest,
    isFresh: async () => {
      await offer
      return !bill.isModify
    },
    leave: () => page.stack.back(),
    isReady,
    loadDtlData: () => loadDtlData(),
    loadAll,
    linesOf: async ({ productCode }: Pick<BillLine, 'productCode'>) =>
      (await loadAll()).filter((line) => line.productCode === productCode),
    searched: '',
    search,
    saveData: (changes?: LineChanges) => saving.saveData(changes),
    // The step concerns the whole bill, not only the goods that were searched for.
    accepts: async (step: string) => (await search('')) && seen.accepts(step),
    scansLeft: () => scansLeft(bill),
  } satisfies { [K in keyof Bill<H>]: Bill<H>[K] | ComputedRef<Bill<H>[K]> }) as unknown as Bill<H>
  // Mark the lines before they are shown, wherever they come from.
  watch(
    [() => bill.lines, () => parameters.values, () => parameters.ready],
    () => parameters.ready && markLines(bill.lines, kind, parameters.values),
    { flush: 'sync' },
  )
  // A missing field keeps its message until it is filled; then the next missing one has it.
  watch(
    () => (bill.fault?.field ? faultOf(bill) : undefined),
    (next) => bill.fault?.field && next?.field !== bill.fault.field && (bill.fault = next?.field ? next : undefined),
  )
  // On a tablet a new bill stands beside an empty list, and may wait there for weeks until somebody fills it in.
  watch(today, () => {
    if (bill.id || bill.isModified) return
    const days = Object.entries(kind.newHeader()).filter(([, value]) => value instanceof Date)
    Object.assign(bill.header, Object.fromEntries(days))
  })
  const seen = useSeenBill(bill)
  const unsavedChanges = useOwnChanges(bill, loadedAmount)
  const saving = useSaving(bill, { page, seen, unsavedChanges, fetch, show })
  const tellTaken = (isTaken: boolean) => {
    if (isTaken) saving.tellOpen()
    return isTaken
  }
  const hasLeft = tellTaken(unsavedChanges.takeOwn())
  let isKept = hasLeft && !!bill.id
  let offer: Promise<unknown> | undefined
  if (!bill.id) {
    bill.isTakenUp = hasLeft
    nameDraft(bill, kind.pageKey)
    // A new bill is never loaded: what another window has left is offered here.
    offer = unsavedChanges.resume().then(tellTaken)
  }

  async function getSystemParams() {
    void rights.load()
    const { ouOf, batchesOf = ouOf } = kind.parameters
    const isKnown = await parameters.load(ouOf(bill.header) || undefined, batchesOf(bill.header) || undefined)
    bill.failed = !isKnown
    return isKnown
  }

  let lastLoad: Promise<boolean> | undefined
  function loadData() {
    return (lastLoad = load())
  }

  async function load() {
    if (!bill.version && tellTaken(await unsavedChanges.resume())) isKept = true
    if (isKept) {
      isKept = false
      // Changes from before a reload were put back before the page watched `version`: raise it, so that the page shows them.
      bill.version++
      seen.show(unsavedChanges.baseBill())
      return getSystemParams()
    }
    // Requested early, since the bill nearly always belongs to the user's organisation.
    if (!parameters.ready) GET_SYSTEM_PARAM({ ouId: Number(kept.ouId.get()) }).catch(() => {})
    try {
      await show(await (bill.version ? withLoading(t('loading', '加载中'), fetch) : fetch()))
      if (unsavedChanges.isWaiting()) await rights.load()
      if (!bill.failed) tellTaken(await unsavedChanges.putBackLeft())
      return true
    } catch (error) {
      if (bill.version) showError(error)
      else tellFailure((bill.failed = error))
      return false
    }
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

  async function fetch(): Promise<FetchedBill<H>> {
    const [header, lines] = await Promise.all([kind.fetchHeader(bill.id), linesToBegin(kind, bill.id)])
    return { header: requireRecord(header), lines }
  }

  async function show({ header, lines: loadedLines }: FetchedBill<H>) {
    const { items, totalCount, totalQty, totalAmount = 0, totals = {} } = loadedLines
    loadedAmount.value = totalAmount
    Object.assign(bill, {
      header,
      lines: asLoaded(kind, items),
      totalCount,
      totals,
      totalQty,
      savedQty: totalQty,
      isModify: false,
      isDtlModify: false,
      delUniqueIdData: [],
      version: bill.version + 1,
    })
    unsavedChanges.noteLoaded()
    if (bill.version === 1) seen.show()
    else seen.reloaded()
    saving.loaded()
    await getSystemParams()
    return true
  }

  const isComplete = () => isThere.value && parameters.ready && !failure.value
  async function isReady() {
    // After a reload the bill may still be loading.
    if (!isComplete()) await lastLoad
    return isComplete() || ((await loadData()) && isComplete())
  }

  let more: Promise<void> | undefined
  const loadDtlData = (take?: number) => (more ??= loadMore(take).finally(() => (more = undefined)))

  async function loadAll() {
    const isPart = () => bill.lines.length < bill.totalCount
    const load = async () => {
      // A service may return fewer lines than requested.
      for (let length = -1; isPart() && bill.lines.length > length;) {
        ;({ length } = bill.lines)
        await loadDtlData(mostLines)
      }
    }
    if (isPart()) await withLoading(t('loading', '加载中'), load)
    return bill.lines.filter((line) => line.rowStatus !== 'del')
  }

  async function search(text: string) {
    if (text === bill.searched) return true
    if (bill.isModified) {
      toast(t('saveChanges', '请先保存修改的明细数据！'))
      return false
    }
    const { searched } = bill
    Object.assign(bill, { searched: text })
    // A search has other lines than the whole bill.
    const hasCome = await bill.loadOwn('all')
    // Otherwise the lines of the last search would pass for the whole bill.
    if (!hasCome) Object.assign(bill, { searched })
    return hasCome
  }

  async function loadMore(take?: number) {
    if (bill.lines.length >= bill.totalCount) return
    const { version } = bill
    const { items, totalCount } = await moreLines(kind, bill, take)
    if (version !== bill.version) return
    const there = unwatched(bill.lines)
    const knownLines = new Set(there)
    const lostChanges = there.filter((line) => line.rowStatus && !items.includes(line))
    for (const { rowStatus, originQty = 0, [kind.qtyKey]: qty } of lostChanges)
      bill.totalQty = FLOAT_CALC.subtract(bill.totalQty, (rowStatus === 'del' ? 0 : Number(qty || 0)) - originQty)
    if (lostChanges.length)
      toast(
        t(
          'changedUnderneath',
          '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。',
          t('colleague', '同事'),
        ),
      )
    bill.lines = items.map((line) => (knownLines.has(line) ? line : asLoaded(kind, [line])[0]))
    bill.totalCount = totalCount
    const fresh = unwatched(bill.lines).filter((line) => !knownLines.has(line))
    seen.showMore(fresh)
    unsavedChanges.noteLoaded(fresh)
  }

  return bill
}
