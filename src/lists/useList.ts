import { computed, markRaw, reactive, shallowRef, watch } from 'vue'
import { GET_SYSTEM_PARAM, useRights, useTexts, type Text } from '@/api'
import { DEEP_CLONE, isSameJson, pick } from '@/common'
import { tellFailure, usePagedList, type PageOfRows } from '@/components'
import { events, toast, usePage, withLoading } from '@/platform'
import { todayOnline, useScope } from '@/store'
import { answersOf } from './answersOf'
import { trimmed } from './chosenIn'
import type { List, ListContext, ListKind, Narrowing } from './kind'
import { missingIn, missingShopIn, missingStockIn } from './missingIn'
import { movingDays } from './movingDays'
import { isSameQuery, narrowingsOf } from './narrowings'
import { newRecords } from './newRecords'
import { widerDays, type ChosenDays } from './periods'
import { onRefresh } from '@/changes'
import { useFilterPicks } from './useFilterPicks'
import { useRecordPages } from './useRecordPages'

/** A list with its tabs, days, search and filters. `ListFrame` shows it. */
export function useList<Q extends object, Row extends object, Totals = unknown>(
  given: ListKind<Q, Row, Totals>,
): List<Q, Row, Totals> {
  const kind = { ...given, filters: given.filters ?? [], search: given.search ?? [], tabs: given.tabs ?? [] }
  const page = usePage()
  const t = useTexts(...[kind.texts ?? []].flat(), 'ShopTools')
  const scope = useScope()
  const { can, load: loadRights } = kind.pageKey ? useRights(kind.pageKey) : { can: () => true, load: async () => {} }
  const context = reactive<ListContext>({
    t,
    scope,
    parameters: { ...kind.parameters },
    options: markRaw(page.query),
    defaultStocks: [],
  })
  /** The tab with all records, if the page was opened to show everything that is pending, whatever its date. */
  const allTab = page.query.flag('all') ? kind.tabs.findIndex(({ text }) => text[0] === 'all') : -1
  /** The initial query, with the presets but without the user's changes. */
  let initialQuery = kind.query(scope)
  /**
   * The fields that `presets` has set for a user of a shop, a customer or a supplier. If one of them were empty, the records
   * of others would be listed.
   */
  let limits: (keyof Q)[] = []
  const chosenDays = shallowRef(kind.period?.first)
  const list = reactive({
    kind,
    t,
    shown: page.isShown,
    parameters: context.parameters,
    query: initialQuery,
    draft: DEEP_CLONE(initialQuery),
    tab: allTab < 0 ? (kind.firstTab ?? 0) : allTab,
    part: 0,
    days: computed({ get: () => chosenDays.value, set: (days) => void change(list.query, { days }) }),
    order: 0,
    searchField: kind.search[0]?.field,
    searchText: '',
    // Shows only the record for which the page was opened, until the user asks for something else.
    followsAddress: true,
    filtersOpen: false,
    waysOpen: false,
    failed: undefined,
    missingPlace: undefined,
  }) as unknown as Omit<List<Q, Row, Totals>, 'query' | 'failed' | 'missingPlace'> & {
    query: Q
    followsAddress: boolean
    failed: unknown
    missingPlace?: Text
  }

  const {
    moving: movingFields,
    lasting: withoutMoving,
    byNow: currentDays,
  } = movingDays(kind, {
    initialQuery: () => initialQuery,
    anew: () => kind.query(context.scope),
  })
  /** The days of the shown rows, which the next page must use too. */
  let dayFields: Partial<Q> = {}

  const idInAddress = kind.single && page.query.number('id')
  /**
   * A single record from the address is only requested at first, since the user expects the whole list after a change.
   * Several records stay.
   */
  let hasAskedForOne = false
  function queryFromAddress() {
    if (idInAddress) return kind.single!(idInAddress, context)
    const several = ['billCodeList', 'ids'].flatMap((name) => page.query.text(name).split(',')).filter(Boolean)
    return several.length ? kind.several?.(several, context) : undefined
  }
  const searchFields = () =>
    list.searchText
      ? { ...kind.search.find(({ field }) => field === list.searchField)?.also, [list.searchField]: list.searchText }
      : {}
  function tabFields(): Partial<Q> {
    const tab = kind.tabs[list.tab]
    return { ...tab?.fields, ...tab?.parts?.[list.part].fields }
  }

  const { urlOf, open, idOf, addressOf, pageBeside, showFirst } = useRecordPages(kind, page, context, can)
  /**
   * Several rows may have the same id but different pages, so the address identifies a row. A row without an id has only its
   * position.
   */
  const keyOf = (row: Row) =>
    (idOf(row) ?? '') === '' ? undefined : (addressOf(row) ?? (kind.idOf && String(kind.idOf(row))))
  const requestRows = answersOf(kind)
  const rows = usePagedList<Row, { asked: Partial<Q>; moved: string[]; chosen?: ChosenDays }>({
    pageSize: kind.pageSize ?? 10,
    keyOf,
    query() {
      const only = list.followsAddress && queryFromAddress()
      if (only) return { asked: only, moved: [] }
      const order = kind.orders?.[list.order].fields
      const fullQuery: Partial<Q> = { ...list.query, ...tabFields(), ...order, ...searchFields() }
      // On a new day the query counts as the same, so the shown rows stay until the new ones are loaded.
      const moved = movingFields(fullQuery)
      return { asked: withoutMoving(fullQuery), moved, chosen: list.days }
    },
    async fetch({ skip, take, signal, query: { asked: query, moved, chosen } }): Promise<PageOfRows<Row>> {
      if (!skip) dayFields = currentDays(moved, chosen)
      if (!kind.asksAtOnce && kind.needs?.({ ...query, ...dayFields })) return { items: [], totalCount: 0 }
      const lastKnown = kind.isKept ? { ...query, ...(chosen && { chosen }), skip } : undefined
      hasAskedForOne ||= !!idInAddress
      void loadRights()
      const [pageBefore, search] = [pageBeside(), list.searchText]
      const found = await requestRows({ ...query, ...dayFields }, { skip, take, signal, lastKnown })
      if (!skip) showFirst(found.items[0], JSON.stringify(query), pageBefore, search)
      return found
    },
  })

  async function makeQuery() {
    const scope = (context.scope = useScope())
    // Pages that call `begin` themselves already know the user's shop.
    const lacking = (kind.isOfStock ? missingStockIn : kind.isOfShop ? missingShopIn : missingIn)(scope)
    list.missingPlace = kind.beginsItself === false || kind.isOfUser ? undefined : lacking
    list.failed = undefined
    if (list.missingPlace) return
    try {
      if (kind.parameters) Object.assign(context.parameters, await GET_SYSTEM_PARAM({ ouId: scope.ouId }))
      const query = kind.query(scope)
      const withoutPresets = DEEP_CLONE(query)
      await kind.presets?.(query, context)
      const isLimited = scope.isStore || scope.isCustomer || scope.supplier
      limits = (Object.keys(query) as (keyof Q)[]).filter(
        (field) => isLimited && !isSameJson(query[field], withoutPresets[field]),
      )
      initialQuery = DEEP_CLONE(query)
      Object.assign(list, { query, draft: DEEP_CLONE(query) })
      if (page.query.flag('all')) list.widen()
      void rows.refresh()
    } catch (error) {
      tellFailure(error)
      list.failed = error
    }
  }

  let beginning: Promise<void> | undefined
  /** Loads settings and presets first, since the query depends on them. */
  const begin = () => (beginning ??= makeQuery().finally(() => (beginning = undefined)))
  /** Loads settings and presets first if they are missing, since nothing can be requested without them. */
  const refresh = () => (beginning || list.failed || list.missingPlace ? begin() : rows.refresh())
  const picks = useFilterPicks(
    kind.filters,
    list,
    context,
    t,
    () => initialQuery,
    (field) => limits.includes(field),
  )

  /**
   * Every change of the query by its user comes through here. When the new one can't be used, the user reads why, and nothing changes.
   * After a filter was removed, the list itself asks for what is missing; the filter sheet must pass a complete query.
   */
  function change(query: Q, { isWhole = false, days: newDays = chosenDays.value } = {}) {
    const lackingIn = () => {
      const lacking = kind.needs?.(query)
      return lacking && t('PleaseSelect1', `请选择${lacking[1]}`, t(...lacking))
    }
    // In the filter sheet the user may just have added what was missing, so `check` comes first.
    const fault =
      isWhole || !lackingIn()
        ? (kind.check?.({ ...query, ...currentDays(movingFields(query), newDays) }, t) ?? lackingIn())
        : undefined
    if (fault) toast(fault)
    else Object.assign(list, { query, followsAddress: false })
    if (!fault) chosenDays.value = newDays
    return !fault
  }
  /** The filters when the user resets them. */
  const queryAfterReset = () => ({ ...DEEP_CLONE(initialQuery), ...kind.afterReset?.() })
  /** The days that would also show older records, which the days above the list hide during a search. */
  const olderDays = () =>
    list.searchText && kind.period?.custom ? widerDays(list.days!, kind.period.offers) : undefined
  /** The filters that can be removed. A record for which the page was opened is shown whatever its date. */
  const narrowings = (changeFields: (fields: Partial<Q>) => void): Narrowing[] =>
    list.followsAddress && queryFromAddress()
      ? [{ text: t('onlyFoundBills', '只显示找到的单据'), remove: () => void (list.followsAddress = false) }]
      : narrowingsOf({
          ...picks,
          filters: kind.filters,
          query: list.query,
          initialQuery,
          ofTab: tabFields(),
          change: changeFields,
          t,
        })

  Object.assign(list, {
    rows: markRaw({ ...rows, refresh }),
    begin,
    keyOf,
    ...newRecords(kind, list, context, { urlOf, open, can }),
    lacking: computed(() =>
      kind.asksAtOnce ? undefined : kind.needs?.({ ...list.query, ...tabFields(), ...searchFields() }),
    ),
    narrowings: computed(() => narrowings((fields) => change({ ...list.query, ...fields }))),
    widen() {
      // Removes all filters in one change, because the query might not be allowed with only some of them removed.
      const query = { ...list.query }
      const removable = narrowings((fields) => Object.assign(query, fields)).filter(({ isNeeded }) => !isNeeded)
      const days = olderDays()
      // Ends the search only if nothing else can be removed, since the record may be older than the chosen days.
      if (!removable.length && !days) list.searchText = ''
      for (const { remove } of removable) remove()
      change(query, { days: days ?? list.days })
    },
    hidesOlder: computed(() => !!olderDays()),
    isFiltered: computed(() => ![initialQuery, queryAfterReset()].some((query) => isSameQuery(list.query, query))),
    goDetail(row?: Row) {
      if (kind.open) return void kind.open(row)
      const address = addressOf(row)
      if (address) open(address)
    },

    async openFilters() {
      // Waits for the presets, because they also set filters and decide which ones are locked.
      if (beginning) await withLoading(t('loading', '加载中'), () => beginning!)
      Object.assign(list, { draft: DEEP_CLONE(list.query), filtersOpen: true })
    },
    isLocked: picks.isLocked,
    firstOf: picks.firstOf,
    pick: picks.pick,
    resetFilters: () => void (list.draft = queryAfterReset()),
    set(fields: Partial<Q>) {
      initialQuery = { ...initialQuery, ...fields }
      change({ ...list.query, ...fields })
    },
    applyFilters() {
      if (change({ ...trimmed(list.draft, kind.filters), ...kind.confirmed }, { isWhole: true }))
        list.filtersOpen = false
    },
  })

  watch(
    () => [list.tab, list.part, list.days, list.order, list.searchText],
    () => (list.followsAddress = false),
    { flush: 'sync' },
  )
  watch(
    () => list.tab,
    () => (list.part = 0),
    { flush: 'sync' },
  )
  onRefresh(() => {
    if (hasAskedForOne) list.followsAddress = false
    return refresh()
  })
  watch(todayOnline, () => {
    // The query gets the new days, too, because the list's filters and the filter sheet show them.
    const currentDayFields = currentDays(movingFields(initialQuery))
    const moveToToday = (query: Q) => ({ ...query, ...pick(currentDayFields, movingFields(query) as (keyof Q)[]) })
    const [query, draft] = [moveToToday(list.query), moveToToday(list.draft as Q)]
    const isMoved = list.days || movingFields(list.query).length
    initialQuery = { ...initialQuery, ...currentDayFields }
    Object.assign(list, { query, draft })
    if (isMoved) void refresh()
  })
  events.on('workplaceKnown', () => void (list.missingPlace && begin()))
  if (kind.beginsItself !== false) void begin()
  return list
}
