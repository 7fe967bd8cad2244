import { computed, markRaw, reactive, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { getListByDicts, type Option } from '@/bills/header'
import { useBillTexts } from '@/bills/texts'
import { patch } from '@/common'
import { usePagedList } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { missingRows } from '@/records'
import { useScope } from '@/store'
import { selectSourceConfig, selectSourceResult, type Candidate } from '../kept'
import { kindOfType } from '../kinds'
import { askSources } from './askSources'
import { choiceFault, rowsOf } from './choice'
import { defaultParams, formRenderRule, ownCustomer, ownStock, usualAccount, type SourceQuery } from './sourceRows'

/** The bills, or lines of bills, that another wholesale bill can be made of. */
export function useCandidates() {
  const page = usePage()
  const t = useBillTexts('soldOrderApp')
  const scope = useScope()
  const kind = kindOfType(page.query.number('type'))
  const isDtl = page.query.flag('isDtl')
  const billCode = page.query.text('billCode')
  // Read without removing it, so that the page asks the same after a reload.
  const sourceConfig = page.query.flag('hasConfig') ? selectSourceConfig.get() : undefined
  const startQuery: SourceQuery = {
    ...defaultParams(kind, scope),
    ...sourceConfig?.params,
    ...ownCustomer(scope),
    ...ownStock(kind, scope),
  }
  const computationModes = shallowRef<Option[]>()
  const rules = formRenderRule(kind, {
    scope,
    isDtl,
    billCode,
    hasDefaultStock: !!(sourceConfig?.params.StockId as unknown[] | undefined)?.length,
    computationModes: () => computationModes.value,
  })

  const state = reactive({
    /** 0 whole bills, 1 lines. */
    tab: isDtl ? 1 : 0,
    moreSearchVisible: false,
    /** The current query, and the one in the open panel. */
    query: startQuery,
    draft: { ...startQuery },
    code: '',
    /** Set once the usual values of the bill are filled in. */
    hasBegun: false,
    hasAsked: false,
  })
  /** The ticked sources of each tab. */
  const tickedByTab = shallowRef([new Map<number, Candidate>(), new Map<number, Candidate>()])
  const tickedById = computed({
    get: () => tickedByTab.value[state.tab],
    set: (now) => (tickedByTab.value = tickedByTab.value.map((old, tab) => (tab === state.tab ? now : old))),
  })
  const folded = ref(new Set<string>())

  const makeQuery = (): SourceQuery => {
    if (state.code)
      return { BillCode1: state.code, MaxResultCount: 999999, ...ownCustomer(scope), ...ownStock(kind, scope) }
    // Searches the lines of any suitable bill, or of those that this one was made of.
    const isListed = !!(state.query.BillCodeList as unknown[] | undefined)?.length
    return { ...state.query, BillCode: isDtl && !isListed ? billCode : state.query.BillCode }
  }
  const listOf = (areLines: boolean) =>
    usePagedList<Candidate, SourceQuery>({
      pageSize: 25,
      query: makeQuery,
      fetch: ({ skip, take, signal, query }) =>
        askSources(
          kind,
          areLines,
          query.BillCode1 ? query : { ...query, SkipCount: skip, MaxResultCount: take },
          signal,
        ),
    })
  const bills = listOf(false)
  const lines = listOf(true)
  const currentList = () => (state.tab ? lines : bills)

  /** Loads the list, once its filters are filled in; a bill that has its sources needs none. */
  function load() {
    state.hasAsked = true
    tickedByTab.value = [new Map(), new Map()]
    return currentList().refresh()
  }
  watch(
    () => state.tab,
    () => state.hasAsked && currentList().refresh(),
  )

  async function begin() {
    // The names of the modes are needed for a filter alone: nothing else waits for them.
    if (rules.some(({ field }) => field === 'AmountComputationModeId')) {
      getListByDicts(['BAS_AmountComputationMode']).then(
        (found) => (computationModes.value = found.BAS_AmountComputationMode),
        showError,
      )
    }
    try {
      Object.assign(
        state.query,
        await withLoading(t('loading', '加载中'), () => usualAccount(kind, (state.query.SaleOuId as unknown[])[0])),
      )
    } catch (error) {
      showError(error)
    }
    patch(state, { draft: { ...state.query }, hasBegun: true })
    if (billCode || !missingRows(rules, state.query).length) await load()
    else state.moreSearchVisible = true
  }
  void begin()

  const isChosen = (rows: Candidate[]) => rows.length > 0 && rows.every((row) => tickedById.value.has(row.id))

  /** Ticks rows together, or takes their ticks away. */
  function toggle(rows: Candidate[], isOff = isChosen(rows)) {
    const newTicks = new Map(tickedById.value)
    for (const row of rows)
      if (isOff) newTicks.delete(row.id)
      else newTicks.set(row.id, row)
    tickedById.value = newTicks
  }

  return Object.assign(state, {
    t,
    kind,
    isDtl,
    rules,
    isChosen,
    bills: markRaw(bills),
    hasFastSearch: sourceConfig ? sourceConfig.hasFastSearch : kind.joins === 'alike',
    rows: markRaw({ ...lines, items: computed(() => rowsOf(lines.items.value, (key) => folded.value.has(key))) }),
    /** Whether the next lines to be loaded may belong to the same bill or product as these. */
    mayHaveMore: (rows: Candidate[]) => lines.hasMore.value && rows.includes(lines.items.value.at(-1)!),
    count: () => tickedById.value.size,
    isFolded: (key: string) => folded.value.has(key),
    fold: (key: string) => void (folded.value.delete(key) || folded.value.add(key)),

    toggle,
    /** Ticks all lines of a product, including those that aren't loaded yet, or removes all their ticks. */
    async toggleProduct({ billCode, productId }: Candidate) {
      const linesOfProduct = () =>
        lines.items.value.filter((row) => row.billCode === billCode && row.productId === productId)
      const isOff = isChosen(linesOfProduct())
      await withLoading(t('loading', '加载中'), async () => {
        // A service may return fewer lines than requested.
        for (let length = -1; lines.hasMore.value && lines.items.value.length > length;) {
          ;({ length } = lines.items.value)
          await lines.loadAll()
        }
      })
      if (lines.failed.value) return
      toggle(linesOfProduct(), isOff)
    },

    search(code: string) {
      state.code = code.trim()
      if (state.code || state.hasAsked) void load()
    },
    openFilters() {
      patch(state, { draft: { ...state.query }, moreSearchVisible: true })
    },
    moreSearchConfirm() {
      const missing = missingRows(rules, state.draft)
      if (missing.length) return toast(missing.map((row) => t(...row.label)).join(',') + t('required', '必填'))
      patch(state, { query: { ...state.draft }, code: '', moreSearchVisible: false })
      return load()
    },

    async handleConfirm() {
      const selection = [...tickedById.value.values()]
      const isFromBill = !state.tab
      const fault = choiceFault(kind, selection, isFromBill)
      if (fault && 'text' in fault) return toast(t(...fault.text))
      if (fault) {
        const labels = fault.differing.map((label) => t(...label)).join('], [')
        return dialogs.alert({
          title: t('Tips', '提示'),
          content: `${t('dtlSelectTips002', '选择的数据中')}[${labels}] ${t('dtlSelectTips003', '存在不相同的值, 无法流转, 请重新选择')}!`,
        })
      }
      selectSourceResult.set({ selection, isFromBill })
      await page.stack.back()
    },
  })
}
