import { computed, reactive, type Ref } from 'vue'
import type { Parameters, Translate } from '@/api'
import { DEEP_CLONE, patch } from '@/common'
import { useFilterPicks, type FilterSheetOf, type PickFilter } from '@/lists'
import { toast, type usePage } from '@/platform'
import { goodsFilters } from '@/reports/search'
import { asker } from '@/reports/whose'
import { ouRequest, usePicks } from '@/select'
import { useScope } from '@/store'
import { firstChoice, routeName, type Asked, type Chosen } from './question'
import { stocksOf, type useWarehouses } from './useWarehouses'

/** The choices that are shown above the goods and can be removed there: the fields of their names and values. */
const narrowing = [
  ['categoryName', 'categoryIds'],
  ['brandName', 'brandIds'],
  ['unitName', 'unitIds'],
  ['yearPropertyValueName', 'yearPropertyValueCode'],
  ['seasonPropertyValueName', 'seasonPropertyValueCode'],
  ['colourNames', 'colours'],
  ['sizeNames', 'sizes'],
] as const satisfies [names: keyof Chosen, field: keyof Chosen][]

interface Given {
  page: ReturnType<typeof usePage>
  parameters: Ref<Parameters>
  /** Colours and sizes. */
  specFilters: PickFilter<Chosen>[]
  t: Translate
}

/** The places and goods that the user narrows the stock to, in the filter sheet and in the warehouse field beside it. */
export function useNarrowing(
  state: Pick<Asked, 'scope' | 'chosen'>,
  warehouses: ReturnType<typeof useWarehouses>,
  { page, parameters, specFilters, t }: Given,
) {
  const scope = useScope()
  const { isCustomer } = asker()

  const choose = (changes: Partial<Chosen>) => {
    const { ouids, stockIds, stockName = '' } = { ...state.chosen, ...changes }
    if (changes.stockIds && !warehouses.isFixed(state.scope))
      warehouses.keep(state.scope, { stockIds, stockName }, ouids)
    state.chosen = { ...state.chosen, ...changes }
  }
  const stockFilter: PickFilter<Chosen> = {
    kind: 'pick',
    key: 'stock',
    label: ['warehouse', '仓库'],
    ids: 'stockIds',
    names: 'stockName',
    required: true,
    isLocked: () => warehouses.isFixed(state.scope),
    request: (chosen) => warehouses.request('stock', state.scope, chosen),
    take: stocksOf,
  }
  /** A warehouse that is chosen beside the filter sheet applies at once. */
  const { pick } = usePicks({ stockAtOnce: (rows) => choose(stocksOf(rows)) })
  const ouFilter: PickFilter<Chosen> = {
    kind: 'pick',
    key: 'ou',
    label: ['Ou', '组织'],
    ids: 'ouids',
    names: 'ouName',
    required: true,
    isLocked: () => scope.isStore || isCustomer,
    request: () => ouRequest('ou'),
    take: ([{ id, ouName }]) => ({ ouids: [Number(id)], ouName: String(ouName), stockIds: [], stockName: '' }),
  }
  const otherFilters = [stockFilter, ...goodsFilters<Chosen>(routeName), ...specFilters]
  const filters = computed(() =>
    scope.isStore && parameters.value.Sys0037 === '1' ? otherFilters : [ouFilter, ...otherFilters],
  )

  const context = { t, scope, parameters: {}, options: page.query, defaultStocks: [] }
  const sheet = reactive({ t, shown: page.isShown, filtersOpen: false, draft: firstChoice(), kind: { filters } })
  Object.assign(sheet, {
    ...useFilterPicks([ouFilter, ...otherFilters], sheet, context, firstChoice),
    resetFilters: () => void (sheet.draft = { ...firstChoice(), ...warehouses.first(state.scope) }),
    applyFilters() {
      if (!sheet.draft.stockIds.length) toast(t('WarehouseMustBeSelected', '高级筛选里仓库必选'), { duration: 10_000 })
      choose(sheet.draft)
      sheet.filtersOpen = false
    },
  })
  const narrowings = computed(() =>
    narrowing.flatMap(([name, field]) =>
      state.chosen[name] ? [{ text: state.chosen[name], remove: () => choose({ [name]: '', [field]: [] }) }] : [],
    ),
  )

  return {
    sheet: sheet as typeof sheet & FilterSheetOf<Chosen>,
    narrowings,
    openFilters: () => patch(sheet, { draft: DEEP_CLONE(state.chosen), filtersOpen: true }),
    chooseStock: () => pick(warehouses.request('stockAtOnce', state.scope, state.chosen)),
  }
}
