import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { pricesFor, showError, useRights } from '@/api'
import { FLOAT_CALC } from '@/common'
import { tellFailure } from '@/components'
import { storedFamily, toast, usePage, withLoading } from '@/platform'
import { useScope } from '@/store'
import { useBillTexts } from './billTexts'
import { heldBill } from './heldBill'
import type { Bill, BillHeader, BillKind } from './kind'
import type { BillLine, LineChanges } from './line'
import { readBill } from './readBill'
import { linesToBegin } from './lines/linesToBegin'
import { markLines } from './lines/markLines'
import { moreLines } from './lines/moreLines'
import { unwatched } from './lines/unwatched'
import { cachedDataKey, clearCurrentCachedData } from './goods/scanCache'
import { saver } from './saver'
import { buttonsOf, holderOf, isModifiable, isUnclaimed, totalAmountOf } from './standing'
import { typedOnBill } from './typedOnBill'
import { useParameters } from './useParameters'

const newBills = storedFamily<true>('newBill:', { in: 'session', until: 'signOut' })

/** Unsaved scans belong to one new bill: after a reload it has them again, and the next one begins without. */
function beginAnew(bill: Parameters<typeof cachedDataKey>[0]) {
  const open = newBills.of(bill.kind.pageKey)
  if (!open.get()) clearCurrentCachedData(cachedDataKey(bill))
  open.set(true)
  onScopeDispose(open.remove)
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
  const amountOf = (line: BillLine) => Number(line[kind.amountKey!] ?? 0)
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
    recent: undefined,
    totalAmount: computed(() => totalAmountOf(bill, loadedAmount.value)),
    failed: computed({
      get: () => failure.value || rights.failed.value,
      set: (failed) => (failure.value = failed),
    }),
    isModifiable: computed(() => isModifiable(bill)),
    heldBy: computed(() => holderOf(bill)),
    buttons: computed(() => buttonsOf(bill)),
    loadedHeader: () => typing.shown().header,
    loadData,
    async loadOwn(changes?: LineChanges | 'all', isHeaders?: boolean) {
      const read = changes === 'all' ? reading.show : reading.saving(changes, isHeaders)
      const hasCome = await loadData()
      if (hasCome) read()
      return hasCome
    },
    getSystemParams,
    isReady,
    loadDtlData: () => loadDtlData(),
    saveData: (changes?: LineChanges) => save.saveData(changes),
    accepts: (deed: string) => reading.accepts(deed),
  }) as unknown as Bill<H>
  // Before anybody sees them, wherever they come from.
  watch(
    [() => bill.lines, () => parameters.values, () => parameters.ready],
    () => parameters.ready && markLines(bill.lines, kind, parameters.values),
    { flush: 'sync' },
  )
  const reading = readBill(bill)
  const typing = typedOnBill(bill)
  const save = saver(bill, page, reading, typing)
  const held = heldBill(bill, loadedAmount, typing, save.tellOpen)
  let isKept = held.takeOwn() && !!bill.id
  if (!bill.id) beginAnew(bill)
  // A new one is never loaded: what another window has left is offered here.
  if (!bill.id) void held.resume()

  // What a check against a source bill starts from.
  const asLoaded = (lines: BillLine[]) =>
    lines.map((line) => ({
      ...line,
      originQty: Number(line[kind.qtyKey] ?? 0),
      ...(kind.amountKey && { originAmount: amountOf(line) }),
    }))

  async function getSystemParams() {
    void rights.load()
    const isKnown = await parameters.load(kind.parameters.ouOf(bill.header) || undefined)
    bill.failed = !isKnown
    return isKnown
  }

  let loaded: Promise<boolean> | undefined
  function loadData() {
    return (loaded = load())
  }

  async function load() {
    if (!bill.version && (await held.resume())) isKept = true
    if (isKept) {
      isKept = false
      // Its page had nobody yet who follows it when it was taken up.
      bill.version++
      reading.show(typing.shown())
      return getSystemParams()
    }
    // On their way with the bill: it nearly always belongs to the user's organisation.
    if (!parameters.ready) void parameters.load()
    const hasCome = await withLoading(t('loading', '加载中'), async () => {
      try {
        const [header, lines] = await Promise.all([kind.fetchHeader(bill.id), linesToBegin(kind, bill.id)])
        loadedAmount.value = lines.totalAmount ?? 0
        Object.assign(bill, {
          header,
          lines: asLoaded(lines.items),
          totalCount: lines.totalCount,
          totals: lines.totals ?? {},
          totalQty: lines.totalQty,
          savedQty: lines.totalQty,
          isModify: false,
          isDtlModify: false,
          delUniqueIdData: [],
          version: bill.version + 1,
        })
        return true
      } catch (error) {
        if (bill.version) showError(error)
        else tellFailure((bill.failed = error))
        return false
      }
    })
    if (hasCome) typing.came()
    if (hasCome && bill.version === 1) reading.show()
    else if (hasCome) reading.reloaded()
    if (hasCome) void save.settle()
    if (hasCome) await getSystemParams()
    return hasCome
  }

  const isComplete = () => isThere.value && parameters.ready && !failure.value
  async function isReady() {
    // After a reload it may be on its way.
    if (!isComplete()) await loaded
    return isComplete() || ((await loadData()) && isComplete())
  }

  let more: Promise<void> | undefined
  const loadDtlData = () => (more ??= loadMore().finally(() => (more = undefined)))

  async function loadMore() {
    if (bill.lines.length >= bill.totalCount) return
    const { version } = bill
    const { items, totalCount } = await moreLines(kind, bill)
    if (version !== bill.version) return
    const there = unwatched(bill.lines)
    const known = new Set(there)
    const gone = there.filter((line) => line.rowStatus && !items.includes(line))
    for (const { rowStatus, originQty = 0, [kind.qtyKey]: qty } of gone)
      bill.totalQty = FLOAT_CALC.subtract(bill.totalQty, (rowStatus === 'del' ? 0 : Number(qty || 0)) - originQty)
    if (gone.length)
      toast(
        t(
          'changedUnderneath',
          '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。',
          t('colleague', '同事'),
        ),
      )
    bill.lines = items.map((line) => (known.has(line) ? line : asLoaded([line])[0]))
    bill.totalCount = totalCount
    reading.more()
    typing.came()
  }

  return bill
}
