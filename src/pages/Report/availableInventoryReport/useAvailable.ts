/*
 * Runs the search for available stock: what is asked lives in state, the paged list reads it
 * through its query, and totals are filled beside the rows. Typed and scanned texts both pass
 * through search, which checks them before it refreshes the list. Scope 0 can list goods without a
 * code; the higher scopes need one. The filter sheet works on a draft of its own, which reaches
 * state through choose when it is applied.
 */
import { computed, reactive, shallowRef } from 'vue'
import { call, GET_SYSTEM_PARAM, ServerError, showError, useTexts } from '@/api'
import { isOpen } from '@/changes'
import { DEEP_CLONE } from '@/common'
import { usePagedList, type PageOfRows } from '@/components'
import { useFilterPicks, type FilterSheetOf, type PickFilter } from '@/lists'
import { toast, usePage } from '@/platform'
import { asker, askReport, goodsFilters } from '@/reports'
import { answerScan, useScanner } from '@/scan'
import { ouRequest, usePicks, type SelectRow } from '@/select'
import { useScope } from '@/store'
import { asksAllSizes, keepAllSizes } from './kept'
import {
  bodyOf,
  byBarcode,
  byCode,
  firstChoice,
  narrowed,
  routeName,
  scopes,
  specFilter,
  type Asked,
  type AvailableRow,
  type Chosen,
  type ShopGoods,
} from './question'
import { useSpecFilters } from './specs'
import { useWarehouses } from './useWarehouses'

export interface Totals {
  qty?: number
  amount?: number
}
interface Found {
  pagedResultDtoList: PageOfRows<AvailableRow>
  totalDto?: { retailPricetotal?: number; nowQty?: number }
}
const service = 'InventoryOccupyReportManagement'

/** Where goods lie, and how many of them can be had. */
export function useAvailable() {
  const page = usePage()
  const t = useTexts('Report')
  const scope = useScope()
  const { isCustomer } = asker()
  // Empty until begin has read the parameters, so whatever depends on them takes a function or a
  // computed value and not a copy.
  const parameters = shallowRef<Awaited<ReturnType<typeof GET_SYSTEM_PARAM>>>({})
  // This also decides whether a store user gets the tab of scope 1; other users have it anyway.
  const seesNeighbours = () => ['1', '3'].includes(parameters.value.SD0008 ?? '')
  const warehouses = useWarehouses(() => parameters.value.KC0042 === '1' && seesNeighbours())
  const { specs, filters: specFilters } = useSpecFilters()

  const state = reactive({
    scope: 0,
    kind: byBarcode,
    text: '',
    code: '',
    isFull: asksAllSizes(),
    chosen: firstChoice(),
  })
  // Without a warehouse fetch answers an empty list and asks nothing.
  const lacksStock = computed(() => !state.chosen.stockIds.length)
  const lacksCode = computed(() => state.scope > 0 && !state.code)
  const totals = shallowRef<Totals>()

  /** All sizes of the label in hand are found by the code of its goods. It is asked for once. */
  let resolved: { code: string; productCode: Promise<string> } | undefined
  function productCodeOf({ code, chosen }: Asked) {
    // One code is remembered at a time. Later pages of the same search reuse its promise, and
    // another code replaces it.
    if (resolved?.code !== code) {
      const productCode = call
        .post<{ productCode?: string } | null>('basicPort', 'SkuManagement/ScanCode', {
          skuCode: code,
          outOuId: chosen.ouids[0],
          inventoryStatus: [1, 2, 3, 4],
        })
        .then((found) => found?.productCode ?? '')
      // A failed lookup is dropped, so a repeated search asks again. The caller still sees the
      // error through the promise it was given.
      productCode.catch(() => (resolved = undefined))
      resolved = { code, productCode }
    }
    return resolved.productCode
  }

  const sentTo = (asked: Asked, method: string, body: object, signal: AbortSignal) =>
    askReport<Found>('invrePort', `${service}/${method}`, body, {
      signal,
      lock: asked.scope ? 'open' : { stock: ['stockId', 'stockIds'] },
    })

  // Scope 0 gets its totals from a call of its own, while the other scopes find them in the reply
  // with their rows.
  async function askShopTotals(body: ReturnType<typeof bodyOf>, signal: AbortSignal) {
    // The totals call takes lists where the row call takes single values: barCode 'A1' becomes
    // ['A1'], and an empty one becomes [].
    const question = {
      ...body,
      barAndSkuList: body.barCode ? [body.barCode] : [],
      productCode: body.productCode ? [body.productCode] : [],
    }
    const { total } = await askReport<{ total?: { retailAmountTotal?: number; nowQtyTotal?: number } }>(
      'invrePort',
      `${service}/InvStockGroup`,
      question,
      { signal, lock: { stock: ['stockId', 'stockIds'] } },
    )
    // An answer to a search that was given up must not overwrite the totals of the next one.
    if (!signal.aborted) totals.value = { qty: total?.nowQtyTotal, amount: total?.retailAmountTotal }
  }

  const list = usePagedList<AvailableRow, Asked & { isFull: boolean }>({
    pageSize: 10,
    // All sizes count only for a barcode in a scope above 0. The switch in state keeps its
    // position meanwhile, so it works again on return.
    query: () => ({
      scope: state.scope,
      code: state.code,
      kind: state.kind,
      chosen: state.chosen,
      isFull: state.isFull && state.scope > 0 && state.kind === byBarcode,
    }),
    async fetch({ skip, take, signal, query: asked }) {
      // A first page clears the old totals; later pages leave those of the first standing.
      if (!skip) totals.value = undefined
      if (!asked.chosen.stockIds.length || (asked.scope && !asked.code)) return { items: [], totalCount: 0 }
      let productCode
      try {
        productCode = asked.isFull ? await productCodeOf(asked) : undefined
      } catch (error) {
        // Only a ServerError that isOpen does not accept ends as an empty list. Everything else is
        // thrown on to the list.
        if (!(error instanceof ServerError) || isOpen(error)) throw error
        // No such code: the list says so, and its reason goes by.
        if (!signal.aborted) showError(error)
        return { items: [], totalCount: 0 }
      }
      const body = {
        ...bodyOf(asked, { filerJson: specFilter(asked.chosen, specs, t('specification', '规格')), productCode }),
        skipCount: skip,
        maxResultCount: take,
      }
      // Totals are taken with the first page only, and not at all once a colour or size filter is
      // in the body; they then stay undefined.
      const hasTotals = !skip && !body.filerJson
      // Not awaited, so rows never wait for the totals and a failure here costs only the totals.
      if (!asked.scope && hasTotals) askShopTotals(body, signal).catch((error) => signal.aborted || showError(error))
      const { pagedResultDtoList, totalDto } = await sentTo(
        asked,
        asked.scope ? 'InvReoprt' : 'InvByProductPage',
        body,
        signal,
      )
      if (asked.scope && hasTotals && !signal.aborted)
        totals.value = { qty: totalDto?.nowQty, amount: totalDto?.retailPricetotal }
      const rows = pagedResultDtoList.items ?? []
      // Goods of scope 0 are narrowed to the chosen filters after they arrive; the other scopes
      // show rows as they came.
      return {
        items: asked.scope ? rows : rows.map((row) => narrowed(row as ShopGoods, asked.chosen)),
        totalCount: pagedResultDtoList.totalCount,
      }
    },
  })

  /** What keeps a search from being asked, in the words of the system, and how long they stay. */
  function faultOf(text: string): [text: string, duration: number] | undefined {
    if (state.scope && !text) return [t('toC_PleaseEnterKeyword', '请输入关键词查询'), 2000]
    if (lacksStock.value) return [t('WarehouseMustBeSelected', '高级筛选里仓库必选'), 10_000]
    // An unset, zero or unreadable parameter falls back to 2. With '3', the goods code 'ab' is
    // refused and 'abc' is asked.
    const least = Number(parameters.value.Sys0107) || 2
    return state.kind === byCode && text.length < least
      ? [t('productCodelengthneed', '商品编码长度需不少于') + least, 2000]
      : undefined
  }

  /** Begins anew, whatever is still on its way. A code without a warehouse waits for one. */
  async function search(text: string, isScanned = false) {
    state.text = text
    const fault = faultOf(text)
    // A text refused for another reason leaves the code of the last search in place, so the list
    // on show still matches its query.
    if (!fault || lacksStock.value) state.code = text
    if (fault) {
      toast(fault[0], { duration: fault[1] })
      return isScanned && answerScan('error')
    }
    await list.refresh()
    // A scan is answered only if its code is still the current one and nothing is loading, so an
    // overtaken scan stays silent.
    if (isScanned && state.code === text && !list.loading.value)
      answerScan(list.items.value.length ? 'success' : 'error')
  }
  const scanner = useScanner(
    ({ code }) => {
      // Set before the search, because the least length holds for goods codes only and must not
      // stop a scan.
      state.kind = byBarcode
      void search(code, true)
    },
    { enableFeedback: false, antiRepeatWindow: 300 },
  )

  async function changeScope(next: number) {
    // The code is emptied with the change, so a scope above 0 shows nothing until a new one is
    // entered.
    Object.assign(state, { scope: next, text: '', code: '', chosen: { ...state.chosen, ...warehouses.first(next) } })
    const found = await warehouses.of(next)
    // The user may have moved on or picked a warehouse during the wait. Going from 1 to 2 quickly,
    // the answer for 1 is dropped here.
    if (state.scope === next && !state.chosen.stockIds.length) Object.assign(state.chosen, found)
  }

  const choose = (chosen: Partial<Chosen>) => {
    // An empty list of warehouses is truthy and is kept too; a fixed warehouse is not the user's
    // choice and is not kept.
    if (chosen.stockIds && !warehouses.isFixed(state.scope))
      warehouses.keep(state.scope, { stockIds: chosen.stockIds, stockName: chosen.stockName ?? '' })
    // A partial choice replaces only the fields it names.
    state.chosen = { ...state.chosen, ...chosen }
  }
  const stocksOf = (rows: SelectRow[]) => ({
    stockIds: rows.map(({ id }) => Number(id)),
    stockName: rows.map(({ stockName }) => stockName).join(),
  })
  const stockFilter: PickFilter<Chosen> = {
    kind: 'pick',
    key: 'stock',
    label: ['warehouse', '仓库'],
    names: 'stockName',
    required: true,
    isLocked: () => warehouses.isFixed(state.scope),
    request: (chosen) => warehouses.request('stock', state.scope, chosen),
    take: stocksOf,
  }
  /** Chosen beside the filters, it counts at once. */
  const { pick } = usePicks({ stockAtOnce: (rows) => choose(stocksOf(rows)) })
  const ouFilter: PickFilter<Chosen> = {
    kind: 'pick',
    key: 'ou',
    label: ['Ou', '组织'],
    names: 'ouName',
    required: true,
    isLocked: () => scope.isStore || isCustomer,
    request: () => ouRequest('ou'),
    // Warehouses chosen under the former organisation are cleared, so one has to be picked again.
    // Just the first row is read, and there must be one.
    take: ([{ id, ouName }]) => ({ ouids: [Number(id)], ouName: String(ouName), stockIds: [], stockName: '' }),
  }
  const others = [stockFilter, ...goodsFilters<Chosen>(routeName), ...specFilters]
  // The organisation is left out only for a store user with Sys0037 at '1'; other store users see
  // it locked.
  const filters = computed(() => (scope.isStore && parameters.value.Sys0037 === '1' ? others : [ouFilter, ...others]))

  const context = { t, scope, parameters: {}, options: page.query, defaultStocks: [] }
  const sheet = reactive({ t, shown: page.shown, filtersOpen: false, draft: firstChoice(), kind: { filters } })
  Object.assign(sheet, {
    ...useFilterPicks([ouFilter, ...others], sheet, context, t),
    // Resets the draft alone; the list keeps its filters until the sheet is applied.
    resetFilters: () => void (sheet.draft = { ...firstChoice(), ...warehouses.first(state.scope) }),
    applyFilters() {
      // Warns but does not hold back: the draft is taken and the sheet closes, and the list stays
      // empty until a warehouse is chosen.
      if (!sheet.draft.stockIds.length) toast(t('WarehouseMustBeSelected', '高级筛选里仓库必选'), { duration: 10_000 })
      choose(sheet.draft)
      sheet.filtersOpen = false
    },
  })
  const narrowings = computed(() => {
    // Gives one entry for a filter in use and none for an empty name. Removing it clears name and
    // values together, as brandName to '' and brandIds to [], so neither outlives the other.
    const one = (
      name:
        | 'categoryName'
        | 'brandName'
        | 'unitName'
        | 'yearPropertyValueName'
        | 'seasonPropertyValueName'
        | 'colourNames'
        | 'sizeNames',
      field: keyof Chosen,
    ) => (state.chosen[name] ? [{ text: state.chosen[name], remove: () => choose({ [name]: '', [field]: [] }) }] : [])
    return [
      ...one('categoryName', 'categoryIds'),
      ...one('brandName', 'brandIds'),
      ...one('unitName', 'unitIds'),
      ...one('yearPropertyValueName', 'yearPropertyValueCode'),
      ...one('seasonPropertyValueName', 'seasonPropertyValueCode'),
      ...one('colourNames', 'colours'),
      ...one('sizeNames', 'sizes'),
    ]
  })

  async function begin() {
    // The warehouses must be in place before the first refresh, which would otherwise answer
    // empty. The parameters come last and do not hold the rows up.
    Object.assign(state.chosen, await warehouses.of(0))
    void list.refresh()
    parameters.value = await GET_SYSTEM_PARAM({ ouId: scope.ouId, shopId: scope.shop?.id })
  }
  begin().catch(showError)

  return {
    t,
    state,
    list,
    totals,
    lacksStock,
    lacksCode,
    narrowings,
    sheet: sheet as typeof sheet & FilterSheetOf<Chosen>,
    tabs: computed(() =>
      scopes
        .map(({ text }, value) => ({ value, text: t(...text) }))
        .filter(({ value }) => value !== 1 || !scope.isStore || seesNeighbours()),
    ),
    isFixed: computed(() => warehouses.isFixed(state.scope)),
    changeScope: (next: number) => void changeScope(next).catch(showError),
    chooseStock: () => pick(warehouses.request('stockAtOnce', state.scope, state.chosen)),
    // Edits in the sheet must not reach the running search through shared arrays, hence the deep
    // copy.
    openFilters: () => Object.assign(sheet, { draft: DEEP_CLONE(state.chosen), filtersOpen: true }),
    toggleFull() {
      state.isFull = !state.isFull
      keepAllSizes(state.isFull)
    },
    openScan: scanner.initNativeScan,
    handleQuery(text: string) {
      // The next code comes from the scanner again.
      scanner.focus()
      return search(text)
    },
  }
}
