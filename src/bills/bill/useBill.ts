import { computed, type ComputedRef, reactive, shallowRef, watch } from 'vue'
import { pricesFor, useRights } from '@/api'
import { usePage } from '@/platform'
import { today, useScope } from '@/store'
import { buttonsOf, holderOf, isModifiable, isUnclaimed, totalAmountOf } from '../review/allowedActions'
import { useBillTexts } from '../texts/billTexts'
import { faultOf } from '../review/faultOf'
import type { Bill, BillHeader, BillKind } from './kind'
import { markLines } from '../lines/markLines'
import { scansLeft } from '../goods/scanCache'
import { useLoading } from './loading/useLoading'
import { useShownLines } from './loading/useShownLines'
import { useOwnChanges } from './saving/ownChanges'
import { useSaving } from './saving/useSaving'
import { useSeenBill } from './saving/seenBill'
import { useParameters } from './useParameters'

/** The members of a bill before Vue unwraps them. */
type Members<H extends BillHeader> = { [K in keyof Bill<H>]: Bill<H>[K] | ComputedRef<Bill<H>[K]> }

/**
 * A bill: its header, lines, parameters and rights, and whether it may be changed. What it does beyond loading and
 * saving comes from the other composables, which take it as their first argument.
 */
export function useBill<H extends BillHeader>(kind: BillKind<H>): Bill<H> {
  const page = usePage()
  const t = useBillTexts(kind.texts)
  const scope = useScope()
  const rights = useRights(kind.pageKey)
  const parameters = useParameters(kind.parameters)
  const failure = shallowRef<unknown>()

  const data = {
    kind,
    t,
    scope,
    parameters,
    can: rights.can,
    ...pricesFor(rights, kind.prices),

    // Some lists open a new bill as -1.
    id: Math.max(page.query.number('id') || 0, 0),
    draft: '',
    header: kind.newHeader(),
    lines: [],
    totalCount: 0,
    totalQty: 0,
    savedQty: 0,
    savedAmount: 0,
    totals: {},
    delUniqueIdData: [],
    version: 0,
    searched: '',
    isModify: false,
    isDtlModify: false,
    isTakenUp: false,
    fault: undefined,

    // A new bill is there at once; a saved one must not be overwritten before it has been seen.
    isThere: computed(() => !bill.id || bill.version > 0),
    failed: computed({
      get: () => failure.value || rights.failed.value,
      set: (failed) => (failure.value = failed),
    }),
    status: computed(() => kind.statusOf(bill.header)),
    isModified: computed(() => bill.isModify || bill.isDtlModify || isUnclaimed(bill)),
    isModifiable: computed(() => isModifiable(bill)),
    heldBy: computed(() => holderOf(bill)),
    buttons: computed(() => buttonsOf(bill)),
    totalAmount: computed(() => totalAmountOf(bill)),
  } satisfies Partial<Members<H>>
  const bill = reactive(data) as unknown as Bill<H>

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

  // Each part uses only those above it, and the bill. What is added to the bill below can't be called yet.
  const seen = useSeenBill(bill)
  const unsavedChanges = useOwnChanges(bill)
  const shownLines = useShownLines(bill, { seen, unsavedChanges })
  const saving = useSaving(bill, { page, seen, unsavedChanges })
  const loading = useLoading(bill, { rights, failure, seen, unsavedChanges, saving })

  return Object.assign(bill, {
    ...loading,
    ...shownLines,
    saveData: saving.saveData,
    // The step concerns the whole bill, not only the goods that were searched for.
    accepts: async (step: string) => (await shownLines.search('')) && seen.accepts(step),
    loadedHeader: () => unsavedChanges.baseBill().header,
    scansLeft: () => scansLeft(bill),
    leave: () => page.stack.back(),
  } satisfies Omit<Bill<H>, keyof typeof data>)
}
