import { computed, markRaw, reactive, shallowRef, watch, type ComputedRef } from 'vue'
import { GET_SYSTEM_PARAM, useRights, useTexts } from '@/api'
import { onRefresh } from '@/changes'
import { DEEP_CLONE, patch } from '@/common'
import { tellFailure } from '@/components'
import { events, usePage, withLoading } from '@/platform'
import { todayOnline, useScope } from '@/store'
import { askedFields } from './askedFields'
import type { List, ListContext, ListKind, Writable } from './kind'
import { missingIn, missingShopIn, missingStockIn } from './missingIn'
import { newRecords } from './newRecords'
import { useAddressedRecords } from './useAddressedRecords'
import { useInitialQuery } from './useInitialQuery'
import { useListFilters } from './useListFilters'
import { useListRows } from './useListRows'
import { useRecordPages } from './useRecordPages'

/** The members of a list before Vue unwraps them. */
type Members<L> = { [K in keyof L]: L[K] | ComputedRef<L[K]> }

/** A list with its tabs, days, search and filters. `ListFrame` shows it. */
export function useList<Q extends object, Row extends object, Totals = unknown>(
  given: ListKind<Q, Row, Totals>,
): List<Q, Row, Totals> {
  const kind = { ...given, filters: given.filters ?? [], search: given.search ?? [], tabs: given.tabs ?? [] }
  const page = usePage()
  const t = useTexts(...[kind.texts ?? []].flat(), 'ShopTools')
  const { can, load: loadRights } = kind.pageKey ? useRights(kind.pageKey) : { can: () => true, load: async () => {} }
  const context = reactive<ListContext>({
    t,
    scope: useScope(),
    parameters: { ...kind.parameters },
    options: markRaw(page.query),
    defaultStocks: [],
  })
  /** The tab with all records, if the page was opened to show everything that is pending, whatever its date. */
  const allTab = page.query.flag('all') ? kind.tabs.findIndex(({ text }) => text[0] === 'all') : -1
  const initialQuery = useInitialQuery(kind, context)
  const chosenDays = shallowRef(kind.period?.first)

  const data = {
    kind,
    t,
    shown: page.isShown,
    parameters: context.parameters,
    query: initialQuery.get(),
    draft: DEEP_CLONE(initialQuery.get()),
    tab: allTab < 0 ? (kind.firstTab ?? 0) : allTab,
    part: 0,
    // The days that a user chooses must pass the same check as the filters.
    days: computed({ get: () => chosenDays.value, set: (days) => void change(list.query, { days }) }),
    order: 0,
    searchField: kind.search[0]?.field,
    searchText: '',
    followsAddress: true,
    filtersOpen: false,
    waysOpen: false,
    failed: undefined,
    missingPlace: undefined,
  } satisfies Partial<Members<List<Q, Row, Totals>>>
  const list = reactive(data) as unknown as Writable<List<Q, Row, Totals>>

  // Each part uses only those above it, and the list. What is added to the list below can't be called yet.
  const recordPages = useRecordPages(kind, page, context, can)
  const addressedRecords = useAddressedRecords(kind, list, context)
  const { rows, keyOf } = useListRows(kind, list, { initialQuery, addressedRecords, recordPages, loadRights })
  const { change, ...filters } = useListFilters(kind, list, context, { initialQuery, addressedRecords, chosenDays })

  async function loadQuery() {
    const scope = (context.scope = useScope())
    // Pages that call `begin` themselves already know the user's shop.
    const lacking = (kind.isOfStock ? missingStockIn : kind.isOfShop ? missingShopIn : missingIn)(scope)
    list.missingPlace = kind.beginsItself === false || kind.isOfUser ? undefined : lacking
    list.failed = undefined
    if (list.missingPlace) return
    try {
      if (kind.parameters) patch(context.parameters, await GET_SYSTEM_PARAM({ ouId: scope.ouId }))
      const loaded = await initialQuery.load()
      initialQuery.replace(loaded)
      list.query = loaded.query
      list.draft = DEEP_CLONE(loaded.query)
      if (page.query.flag('all')) filters.widen()
      void rows.refresh()
    } catch (error) {
      tellFailure(error)
      list.failed = error
    }
  }
  let beginning: Promise<void> | undefined
  /** Loads settings and presets first, since the query depends on them. */
  const begin = () => (beginning ??= loadQuery().finally(() => (beginning = undefined)))
  /** Loads settings and presets first if they are missing, since nothing can be requested without them. */
  const refresh = () => (beginning || list.failed || list.missingPlace ? begin() : rows.refresh())

  Object.assign(list, {
    rows: markRaw({ ...rows, refresh }),
    begin,
    keyOf,
    ...newRecords(kind, list, context, { ...recordPages, can }),
    ...filters,
    lacking: computed(() => (kind.asksAtOnce ? undefined : kind.needs?.(askedFields(kind, list)))),
    goDetail(row?: Row) {
      if (kind.open) return void kind.open(row)
      const address = recordPages.addressOf(row)
      if (address) recordPages.open(address)
    },
    async openFilters() {
      // Waits for the presets, because they also set filters and decide which ones are locked.
      if (beginning) await withLoading(t('loading', '加载中'), () => beginning!)
      list.draft = DEEP_CLONE(list.query)
      list.filtersOpen = true
    },
  } satisfies Omit<Members<List<Q, Row, Totals>>, keyof typeof data>)

  watch(
    () => list.tab,
    () => (list.part = 0),
    { flush: 'sync' },
  )
  onRefresh(() => {
    addressedRecords.noteChange()
    return refresh()
  })
  watch(todayOnline, () => {
    const isMoved = list.days || initialQuery.movingFields(list.query).length
    // The query gets the new days, too, because the list's filters and the filter sheet show them.
    const [query, draft] = initialQuery.moveToToday([list.query, list.draft])
    list.query = query
    list.draft = draft
    if (isMoved) void refresh()
  })
  events.on('workplaceKnown', () => void (list.missingPlace && begin()))
  if (kind.beginsItself !== false) void begin()
  return list
}
