import { computed, reactive, ref, shallowRef } from 'vue'
import { GET_SYSTEM_PARAM, showError, useTexts, type Parameters } from '@/api'
import { patch } from '@/common'
import { toast, usePage } from '@/platform'
import { answerFound, answerScan, useScanner } from '@/scan'
import { useScope } from '@/store'
import { asksAllSizes, keepAllSizes } from './kept'
import { byBarcode, byCode, firstChoice, scopes } from './question'
import { useSpecFilters } from './specs'
import { useNarrowing } from './useNarrowing'
import { useStockRows } from './useStockRows'
import { useWarehouses } from './useWarehouses'

/** Where goods lie, and how many of them can be had. */
export function useAvailable() {
  const page = usePage()
  const t = useTexts('Report')
  const scope = useScope()
  const parameters = shallowRef<Parameters>({})
  const seesNeighbours = () => ['1', '3'].includes(parameters.value.SD0008 ?? '')
  const warehouses = useWarehouses(() => parameters.value.KC0042 === '1' && seesNeighbours())
  const { filters: specFilters, ...specData } = useSpecFilters()

  const state = reactive({
    scope: 0,
    /** The text in the search field, for the next search. */
    typed: { kind: byBarcode, text: '' },
    /** The text that was searched for. */
    kind: byBarcode,
    code: '',
    isFull: asksAllSizes(),
    chosen: firstChoice(),
  })
  /** True until it is known which warehouses to begin with. */
  const isBeginning = ref(true)
  const lacksStock = computed(() => !state.chosen.stockIds.length)
  const lacksCode = computed(() => state.scope > 0 && !state.code)
  const { list, totals, colours } = useStockRows(state, specData, t)
  const narrowing = useNarrowing(state, warehouses, { page, parameters, specFilters, t })

  /** The message that explains why a search can't be sent, and how long (ms) it stays. */
  function faultOf(text: string): [text: string, duration: number] | undefined {
    if (state.scope && !text) return [t('toC_PleaseEnterKeyword', '请输入关键词查询'), 2000]
    if (lacksStock.value) return [t('WarehouseMustBeSelected', '高级筛选里仓库必选'), 10_000]
    const minLength = Number(parameters.value.Sys0107) || 2
    return state.typed.kind === byCode && text.length < minLength
      ? [t('productCodelengthneed', '商品编码长度需不少于') + minLength, 2000]
      : undefined
  }

  /** Starts a new search, whatever is still loading. Without a warehouse, the code is kept until one is chosen. */
  async function search(text: string, isScanned = false) {
    state.typed.text = text
    const fault = faultOf(text)
    if (!fault || lacksStock.value) patch(state, { code: text, kind: state.typed.kind })
    if (fault) {
      toast(fault[0], { duration: fault[1] })
      return isScanned && answerScan('error')
    }
    await list.refresh()
    if (isScanned && state.code === text) answerFound(list)
  }
  const scanner = useScanner(
    ({ code }) => {
      state.typed.kind = byBarcode
      void search(code, true)
    },
    { enableFeedback: false, antiRepeatWindow: 300 },
  )

  async function changeScope(newScope: number) {
    state.typed.text = ''
    const { ouids, ouName } = firstChoice()
    patch(state, {
      scope: newScope,
      code: '',
      chosen: { ...state.chosen, ouids, ouName, ...warehouses.first(newScope) },
    })
    const found = await warehouses.of(newScope)
    if (state.scope === newScope && !state.chosen.stockIds.length) patch(state.chosen, found)
  }

  const tabs = computed(() =>
    scopes
      .map(({ text }, value) => ({ value, text: t(...text) }))
      .filter(({ value }) => value !== 1 || !scope.isStore || seesNeighbours()),
  )
  const readParameters = async () =>
    void (parameters.value = await GET_SYSTEM_PARAM({ ouId: scope.ouId, shopId: scope.shop?.id }))

  async function begin() {
    patch(state.chosen, await warehouses.of(0))
    void list.refresh()
    await readParameters()
  }
  /** Called when another page passes the code of goods that are to be found in other places. */
  async function beginElsewhere(newScope: number, code: string) {
    await readParameters()
    if (!tabs.value.some(({ value }) => value === newScope)) return begin()
    // A code that was scanned meanwhile takes precedence.
    const codeToFind = state.code || code
    await changeScope(newScope)
    const allWarehouses = await warehouses.all(newScope, state.chosen).catch(showError)
    if (state.scope !== newScope) return
    Object.assign(state.chosen, allWarehouses)
    if (!state.code) state.typed.text = state.code = codeToFind
    void list.refresh()
  }
  const passedScope = page.query.number('scope')
  void (passedScope ? beginElsewhere(passedScope, page.query.text('code') ?? '') : begin())
    .catch(showError)
    .finally(() => (isBeginning.value = false))

  return {
    t,
    state,
    list,
    totals,
    colours,
    isBeginning,
    lacksStock,
    lacksCode,
    ...narrowing,
    tabs,
    isFixed: computed(() => warehouses.isFixed(state.scope)),
    changeScope: (newScope: number) => void changeScope(newScope).catch(showError),
    toggleFull() {
      state.isFull = !state.isFull
      keepAllSizes(state.isFull)
    },
    openScan: scanner.initNativeScan,
    handleQuery: search,
  }
}
